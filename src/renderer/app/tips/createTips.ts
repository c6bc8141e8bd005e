/*
 * Builds the texts of the tips, keyed by place, for one kind of device. The shortcuts and the
 * welcome depend on the arguments, while most tips read the same everywhere. Each entry is written
 * as a short tuple of a title and its points, and the last line turns these into the objects that
 * the card host reads. The order of the points is the order in which the user steps through them.
 */
import type { PageTypeId } from '../../workspace/types'

/**
 * One step of a tip. A point without a target belongs to no single control, so the card has
 * nothing to point to.
 */
interface TipPoint {
  text: string
  /** The control to which the tip points: a selector in brackets, or the name of a button, field or switch. */
  target?: string
}

/**
 * The number of points also gives the counter: with four points, the host shows “1 of 4” first and
 * offers “Done” on the fourth.
 */
interface Tip {
  title: string
  points: readonly TipPoint[]
}

/** By place: the id of a page type, "home", "focus-mode" or "quick-capture". */
type Tips = ReadonlyMap<string, Tip>

/**
 * Leaves `target` out entirely if there is none, instead of setting it to undefined. An empty
 * string counts as none, too.
 */
const point = (text: string, target?: string): TipPoint => ({ text, ...(target && { target }) })

/**
 * Replaces the whole welcome of the desktop, which speaks of hovering and shortcuts. The last two
 * points share a target, so the card stays at the same control and only its text changes.
 */
const WELCOME_ON_PHONE = [
  point(
    'Home shows the time and the pages you opened last. Tap here to get back to it.',
    '[data-tour=phone-home]',
  ),
  point(
    'Your pages live in Spaces. Tap here to see them, and + beside a space to add a page.',
    '[data-tour=phone-pages]',
  ),
  point(
    'Settings and Help are in there, too. Help can replay any of these tours.',
    '[data-tour=phone-pages]',
  ),
]

/**
 * `mod` is the name of the modifier key in shortcuts. `ownWindow` is false in a browser, where some shortcuts do not
 * work.
 */
export function createTips(mod: string, ownWindow: boolean, phone = false): Tips {
  // Brings its own commas, because it goes into the middle of a sentence. With `mod` as “Ctrl”,
  // the text reads “press Ctrl+F anywhere, Ctrl+Q to jot a quick note, and Ctrl+B hides the
  // sidebar”. In a browser it is empty, which leaves “press Ctrl+F anywhere and Ctrl+B hides the
  // sidebar”.
  const quick = ownWindow ? `, ${mod}+Q to jot a quick note,` : ''
  // The start of a sentence that ends with “to start a new note.” below, so it has no full stop.
  // Like `quick`, it is used only if `phone` is false.
  const capture = ownWindow
    ? `Press this button, or ${mod}+Q, from anywhere`
    : 'Press this button from anywhere'
  // The type demands an entry for every page type, so a new page type without a tip does not
  // compile. In each tuple the title comes first and the rest are points. A target without
  // brackets is the visible name of a control, such as “New task”, and has to change together with
  // that name.
  const tips: Record<
    PageTypeId | 'home' | 'focus-mode' | 'quick-capture',
    [title: string, ...points: TipPoint[]]
  > = {
    home: [
      'Welcome to Nuvra',
      ...(phone
        ? WELCOME_ON_PHONE
        : [
            point(
              'Home shows the time and the pages you opened last. Click here to get back to it.',
              '[data-tour=home]',
            ),
            point('Your pages live in Spaces. Hover a space and press + to add a page.', '[data-tour=space]'),
            point(
              `Search by title here, or press ${mod}+F anywhere${quick} and ${mod}+B hides the sidebar.`,
              'Search Nuvra',
            ),
            point(
              'Settings and Help are in this menu. Help can replay any of these tours.',
              '[data-tour=account]',
            ),
          ]),
    ],
    'focus-mode': [
      'Focus mode is on',
      point('Menus, renaming and other ways to rearrange things are hidden, so you can get work done.'),
      point('Your content still works as normal. Nothing was deleted.'),
      point('Turn it off with this switch any time.', 'Focus Mode'),
    ],
    'quick-capture': [
      'Quick Capture',
      point('One inbox for thoughts you want out of your head fast. No need to pick a page first.'),
      phone
        ? point('Tap here from anywhere to start a new note.', '[data-tour=phone-capture]')
        : point(`${capture} to start a new note.`, 'Quick capture'),
      point('Later, move each note to the page where it belongs.'),
    ],
    tasks: [
      'Tasks',
      point('Press New task to add one, then click any cell to change it.', 'New task'),
      point('Open a task to add subtasks, a due date and reminders.'),
      point('Add your own columns here, under Properties.', 'task settings'),
    ],
    habits: [
      'Habits',
      point('Press New habit to add one.', 'New habit'),
      point(
        'Each row is a habit and each column is a day. Click a day to mark it done, or right-click to fill it in one go.',
      ),
      point('Switch between the tracker, the table and your statistics.', 'Tracker'),
      point('Double-click a habit to set its schedule, target and reminders.'),
    ],
    goals: [
      'Goals',
      point('Press New goal to add one.', 'New goal'),
      point(
        'Break a goal into steps and Nuvra tracks the progress. Give steps more weight when they matter more.',
      ),
      point('See your goals as a diagram or a table.', 'Diagram'),
      point('Link tasks to a goal so the daily work adds up to it.'),
    ],
    calendar: [
      'Calendar',
      point('Switch between day, week and month here.', '[data-tour=calendar-view]'),
      point('Move with the arrows, or come back to today.', 'Today'),
      point('Drag on the grid to make an event, and drag an event to move it.'),
      point('Tasks and notes can add themselves here, so your plans stay in one place.'),
    ],
    notes: [
      'Notes',
      point('Press New note to start writing. Each note opens in its own tab.', 'New note'),
      point('Press the + beside an empty line to turn it into a heading, a list and more.'),
      point('Drag the grip on the left to move a block. Right-click a block for more options.'),
    ],
    budget: [
      'Budget',
      point('Press New transaction to add money in or out, each with a category.', 'New transaction'),
      point('Switch between day, month and year, and use the arrows to look back.', 'Month'),
      point('Set a spending limit per category and see how you are doing.'),
    ],
    bookshelf: [
      'Bookshelf',
      point('Press New book and search by title. The cover comes with it.', 'New book'),
      point('Log your reading sessions here.', 'Log reading'),
      point('Switch between the shelf and the table view any time.', 'Shelf'),
    ],
    focus: [
      'Focus',
      point('Set how long you focus and rest, then press Start.', 'Start'),
      point('Pick a task to work on. The minutes you spend are saved back onto it.'),
      point('The timer keeps running when you switch to another page.'),
    ],
    dashboard: [
      'Dashboard',
      point('Your other pages, summed up in one place.'),
      point('Choose and order the widgets here.', 'Dashboard settings'),
      point('Press Open on a widget to jump to its page.', 'Open'),
    ],
    trips: [
      'Trips',
      point('Press New trip, give it a name and dates, then plan it day by day.', 'New trip'),
      point('Add the places you went, with notes and photos. Photos stay on this device.', 'Places'),
      point(
        'Keep what you spend under Expenses. Page settings can send them to a Budget page too.',
        'Expenses',
      ),
    ],
  }
  // Splits each tuple: `['Focus', a, b, c]` under “focus” becomes an entry with the title “Focus”
  // and the points a, b and c. The host looks tips up by place and also takes the keys of such a
  // map to mark all tips as seen.
  return new Map(Object.entries(tips).map(([place, [title, ...points]]) => [place, { title, points }]))
}
