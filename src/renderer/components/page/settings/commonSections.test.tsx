/*
 * Runs one scenario through the vocabulary section of four page types: rename a value, delete it,
 * then add it again in different letter case. Each case supplies a section list, the id to find in
 * it, a starting label and a function that reads the page's values. That function is called afresh
 * at each step, so the checks compare the settings after the clicks, not a copy taken at render.
 */
import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { valueName } from '@/lib/settings/deletedValues'
import { BOOKSHELF_SETTINGS_SECTIONS } from '@/features/bookshelf/settingsSections'
import { readBookshelfSettings } from '@/features/bookshelf/settings'
import { BUDGET_SETTINGS_SECTIONS } from '@/features/budget/settingsSections'
import { readBudgetSettings } from '@/features/budget/settings'
import { NOTES_SETTINGS_SECTIONS } from '@/features/notes/settingsSections'
import { readNoteSettings } from '@/features/notes/settings'
import { TASKS_SETTINGS_SECTIONS } from '@/features/tasks/settingsSections'
import { readTaskSettings } from '@/features/tasks/settings'
import { aPage, aSpace } from '../../../../../test/renderer/render'

test.each([
  ['tasks', TASKS_SETTINGS_SECTIONS, 'tags', 'Work', () => readTaskSettings('p').tags],
  ['notes', NOTES_SETTINGS_SECTIONS, 'categories', 'Work', () => readNoteSettings('p').tags],
  ['bookshelf', BOOKSHELF_SETTINGS_SECTIONS, 'genres', 'Classic', () => readBookshelfSettings('p').genres],
  ['budget', BUDGET_SETTINGS_SECTIONS, 'categories', 'Transport', () => readBudgetSettings('p').categories],
] as const)(
  'a deleted value of a %s page keeps its last name, and gets its old id when it is added again',
  async (typeId, sections, id, label, values) => {
    const user = userEvent.setup()
    const Section = sections.find((section) => section.id === id)?.Component ?? expect.unreachable()
    const page = aPage('p', typeId)
    render(<Section page={page} space={aSpace('s', 'Home', [page])} />)
    const { id: valueId = '' } = values().find((value) => value.label === label) ?? {}
    // The accessible names follow the current text: once "Work" is cleared, the same field is
    // found as plain "Rename", and after typing its button is "Delete Office".
    await user.clear(screen.getByRole('textbox', { name: `Rename ${label}` }))
    await user.type(screen.getByRole('textbox', { name: 'Rename' }), 'Office')
    await user.click(screen.getByRole('button', { name: 'Delete Office' }))
    expect([values().length > 0, valueName(values(), valueId)]).toEqual([true, 'Office'])
    // The lower-case "office" must still match the deleted "Office". The value returns at the end
    // of the list with its old id but the newly typed spelling.
    await user.type(screen.getByRole('textbox', { name: /^New \w+ name$/ }), 'office{Enter}')
    expect(values().at(-1)).toMatchObject({ id: valueId, label: 'office' })
  },
)
