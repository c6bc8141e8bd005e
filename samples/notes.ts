/*
 * Builds example notes, whose content is a list of sheets, each made of typed blocks such as
 * headings, lists and tables. Small helpers produce the blocks, and `sheet` collects them, drops
 * the missing ones and numbers the rest. Two blocks depend on `links`: a diagram of the portfolio
 * goal and a link to the calendar page. The numbering is a counter shared by the whole call, so
 * ids follow the order in which the sheets are built.
 */
import { addDays } from '../src/shared/days.ts'
import { daysAgo, type Links, type SampleRow } from './links.ts'

type Block = Record<string, unknown>

export function sampleNotes(today: string, links: Links): SampleRow[] {
  // Blocks and sheets draw from this one counter, so no number is used twice within a call. It
  // starts again at 0 on the next call, which gives the same ids for the same content and links.
  let lastId = 0
  /** Blocks are null, and left out, if the page or row that they link to does not exist. */
  const sheet = (name: string, ...blocks: (Block | null)[]) => {
    // The filter runs before the numbering, so a missing block uses up no number. The empty `text`
    // comes before the spread: dividers, tables and diagrams get it as a default, while a block's
    // own text replaces it.
    const numbered = blocks
      .filter((block) => block !== null)
      .map((block) => ({ id: `b-${++lastId}`, text: '', ...block }))
    // The sheet takes its number after its blocks. "Plan" has 13 blocks when the goal exists, so
    // they are "b-1" to "b-13", the sheet is "sh-14", and "Hours" starts at "b-15". Without the
    // goal, later numbers move down by one.
    return { id: `sh-${++lastId}`, name, blocks: numbered }
  }
  const text = (text: string) => ({ type: 'text', text })
  const heading = (text: string, level = 2) => ({ type: 'heading', text, level })
  const list = (type: 'bullet' | 'numbered', ...texts: string[]) => texts.map((text) => ({ type, text }))
  // Only the first entry is ticked, so an item that should look finished has to come first.
  const todos = (...texts: string[]) =>
    texts.map((text, index) => ({ type: 'todo', text, done: index === 0 }))
  // The arguments are the rows of a single block, so this is passed to `sheet` without a spread.
  // In the tables below, the first row holds the column titles.
  const table = (...rows: string[][]) => ({ type: 'table', rows })

  // "g-4" is the id that the example goals give to their fourth row, the portfolio. The diagram
  // below writes that goal's title out as its label, so a new title has to be changed in both
  // places.
  const goal = links('goals', 'g-4')
  // Without an id this is the page itself, which is why the link block below sets `rowId` to null.
  // When the result is null, `calendar && …` is null too, and `sheet` drops it.
  const calendar = links('calendar')

  // Ids are written out here, so moving a note does not change them. `updated_at` must not be
  // earlier than `created_at`: its number of days ago is the same or smaller.
  const rows = [
    {
      id: 'n-project',
      title: 'Portfolio site',
      icon: { id: 'lucide:Rocket', color: 'violet' },
      cover: { type: 'gradient', id: 'moss' },
      tags: ['ideas', 'work'],
      date: addDays(today, 4),
      pinned: true,
      sheets: [
        sheet(
          'Plan',
          heading('What it is for'),
          text(
            'Somewhere to send people who ask what I do. One page each for six projects, and a way to write to me.',
          ),
          heading('What every project needs'),
          ...list(
            'bullet',
            'One good picture',
            'What was asked for, in two sentences',
            'What I would do differently',
          ),
          { type: 'divider' },
          heading('In this order'),
          ...list('numbered', 'Texts first', 'Then the pictures', 'The design last, around both'),
          { type: 'quote', text: 'If it takes longer to explain than to look at, leave it out.' },
          goal && {
            type: 'diagram',
            source: { pageId: goal.pageId, goalId: goal.rowId, label: 'Put my portfolio online' },
          },
        ),
        sheet(
          'Hours',
          heading('Where the time goes'),
          table(
            ['Part', 'Planned', 'So far'],
            ['Texts', '12 h', '5 h'],
            ['Pictures', '6 h', '2 h'],
            ['Building', '10 h', '0 h'],
          ),
          text('Two evenings a week are enough to be done in time.'),
        ),
        sheet(
          'Questions',
          ...todos(
            'Do I need a logo? No.',
            'Who reads the texts before they go out?',
            'Is the old address still mine?',
          ),
          text('Ask Jonas about the second one.'),
        ),
      ],
      created_at: daysAgo(today, 21),
      updated_at: daysAgo(today, 1),
    },
    {
      id: 'n-books',
      title: 'Books people keep telling me about',
      icon: { id: 'lucide:BookOpen', color: 'amber' },
      tags: ['personal'],
      sheets: [
        sheet(
          'Sheet 1',
          ...list(
            'bullet',
            'The Summer Book, Tove Jansson (Mum)',
            'The Left Hand of Darkness, Ursula K. Le Guin (Jonas, twice)',
            'Stoner, John Williams (the man at the bookshop)',
          ),
        ),
      ],
      created_at: daysAgo(today, 60),
      updated_at: daysAgo(today, 45),
    },
    {
      id: 'n-group',
      title: 'Getting ready for the review',
      icon: { id: 'lucide:Users', color: 'blue' },
      tags: ['meetings', 'work'],
      date: addDays(today, -3),
      sheets: [
        sheet(
          'Sheet 1',
          heading('Decided', 3),
          ...list('bullet', 'Ten slides, no more', 'Priya shows the numbers', 'Questions at the end'),
          heading('Still to do', 3),
          ...todos('Book the room', 'Ask for last quarter’s figures'),
          calendar && {
            type: 'link',
            target: { kind: 'page', pageId: calendar.pageId, rowId: null, label: calendar.label },
            kind: 'page',
            editable: false,
          },
        ),
      ],
      created_at: daysAgo(today, 3),
      updated_at: daysAgo(today, 3),
    },
    {
      id: 'n-trip',
      title: 'A long weekend in Lisbon',
      icon: { id: 'lucide:Plane', color: 'blue' },
      cover: { type: 'gradient', id: 'tide' },
      tags: ['personal'],
      date: addDays(today, 26),
      sheets: [
        sheet(
          'Sheet 1',
          table(
            ['Day', 'Morning', 'Evening'],
            ['Friday', 'Arrive, drop the bags', 'Dinner in Alfama'],
            ['Saturday', 'Tram 28, early', 'Music somewhere small'],
            ['Sunday', 'The tile museum', 'Sunset from Graça'],
          ),
          text('The room is a ten-minute walk from the station, uphill.'),
          { type: 'divider' },
          text('Leave half a day with nothing in it.'),
        ),
      ],
      created_at: daysAgo(today, 12),
      updated_at: daysAgo(today, 6),
    },
    {
      id: 'n-idea',
      title: 'A tool library for our street',
      icon: { id: 'lucide:Lightbulb', color: 'amber' },
      tags: ['ideas'],
      sheets: [
        sheet(
          'Sheet 1',
          text(
            'There must be thirty drills between here and the corner, and each is used once a year. One shelf in the bicycle room would do.',
          ),
        ),
      ],
      created_at: daysAgo(today, 5),
      updated_at: daysAgo(today, 5),
    },
  ]
  return rows.map((row) => ({ ...row, is_sample: true }))
}
