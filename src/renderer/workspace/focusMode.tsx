import { createContext, useCallback, useContext, useEffect, useState } from 'react'
import type { ReactNode } from 'react'
import { readJson, readText, writeJson, writeText } from '@/lib/storage'

type FocusScopeId = 'editing' | 'inlineEditing' | 'pageSettings' | 'dragging' | 'creating'

export const FOCUS_SCOPES: readonly { id: FocusScopeId; label: string; description: string }[] = [
  { id: 'editing', label: 'Editing', description: 'Changing data of an item or a page.' },
  {
    id: 'inlineEditing',
    label: 'Inline editing',
    description: 'Editing a value in the table cell you are reading it in.',
  },
  {
    id: 'pageSettings',
    label: 'Page settings',
    description: 'Configuring the page itself — its columns, its properties, its vocabulary, its layout.',
  },
  {
    id: 'dragging',
    label: 'Dragging and reordering',
    description: 'Rearranging rows, columns, pages and spaces by hand.',
  },
  {
    id: 'creating',
    label: 'Creating new items',
    description: 'Adding a row, a page, a space or a note from inside a page.',
  },
]

/** For each kind of action, whether focus mode disables it. Unknown keys and values stay as they were stored. */
type FocusScopes = Readonly<Record<FocusScopeId, unknown> & Record<string, unknown>>

export const DEFAULT_FOCUS_SCOPES: FocusScopes = {
  editing: true,
  inlineEditing: true,
  pageSettings: true,
  dragging: true,
  creating: true,
}

function resolveScopes(stored: unknown): FocusScopes {
  const map = typeof stored === 'object' && !Array.isArray(stored) ? stored : null
  return { ...DEFAULT_FOCUS_SCOPES, ...map }
}

interface FocusMode {
  focusMode: boolean
  setFocusMode: (on: boolean) => void
  toggleFocusMode: () => void
  scopes: FocusScopes
  /** `restricted`: whether focus mode disables actions of this kind. */
  setScope: (id: FocusScopeId, restricted: boolean) => void
  /** The ids of pages where focus mode has no effect. */
  exceptions: readonly string[]
  setException: (pageId: string, exempt: boolean) => void
  /** The page on screen. */
  activePageId: string | null
  /** Makes a page the active one. Returns a function that undoes this. */
  announcePage: (pageId: string) => () => void
}

const FocusModeContext = createContext<FocusMode | null>(null)

const MODE_KEY = 'nuvra:focus-mode'
const SCOPES_KEY = 'nuvra:focus-scopes'
const EXCEPTIONS_KEY = 'nuvra:focus-exceptions'

function readExceptions(): string[] {
  const stored = readJson(EXCEPTIONS_KEY)
  return Array.isArray(stored) ? [...new Set(stored.filter((id) => typeof id === 'string'))] : []
}

export function FocusModeProvider({ children }: { children?: ReactNode }) {
  const [focusMode, setFocusMode] = useState(() => readText(MODE_KEY) === 'true')
  const [scopes, setScopes] = useState(() => resolveScopes(readJson(SCOPES_KEY)))
  const [exceptions, setExceptions] = useState(readExceptions)
  const [activePageId, setActivePageId] = useState<string | null>(null)

  useEffect(() => {
    writeText(MODE_KEY, String(focusMode))
    document.documentElement.dataset.focus = String(focusMode)
  }, [focusMode])
  useEffect(() => void writeJson(SCOPES_KEY, scopes), [scopes])
  useEffect(() => void writeJson(EXCEPTIONS_KEY, exceptions), [exceptions])

  const toggleFocusMode = () => setFocusMode((on) => !on)
  const setScope = (id: FocusScopeId, restricted: boolean) =>
    setScopes((now) => ({ ...now, [id]: restricted }))
  const setException = (pageId: string, exempt: boolean) =>
    setExceptions((now) => {
      if (now.includes(pageId) === exempt) return now
      return exempt ? [...now, pageId] : now.filter((id) => id !== pageId)
    })
  // Effects depend on this function. If it were new at every render, they would run in an endless loop.
  const announcePage = useCallback((pageId: string) => {
    setActivePageId(pageId)
    // Another page may have become active since.
    return () => setActivePageId((now) => (now === pageId ? null : now))
  }, [])

  return (
    <FocusModeContext
      value={{
        focusMode,
        setFocusMode,
        toggleFocusMode,
        scopes,
        setScope,
        exceptions,
        setException,
        activePageId,
        announcePage,
      }}
    >
      {children}
    </FocusModeContext>
  )
}

export function useFocusMode(): FocusMode {
  const mode = useContext(FocusModeContext)
  if (!mode) throw new Error('useFocusMode must be used inside <FocusModeProvider>')
  return mode
}

/** Whether focus mode has any effect on the page on screen. */
export function useFocusActive(): boolean {
  const { focusMode, exceptions, activePageId } = useFocusMode()
  return focusMode && !(activePageId !== null && exceptions.includes(activePageId))
}

function useFocusRestricted(scopeId: FocusScopeId): boolean {
  const { scopes } = useFocusMode()
  return useFocusActive() && scopes[scopeId] === true
}

export const useCanCustomise = () => !useFocusActive()
export const useCanEdit = () => !useFocusRestricted('editing')
export const useCanEditInline = () => !useFocusRestricted('inlineEditing')
export const useCanConfigurePage = () => !useFocusRestricted('pageSettings')
export const useCanDrag = () => !useFocusRestricted('dragging')
export const useCanCreate = () => !useFocusRestricted('creating')

/** Makes the page the active one while the caller is mounted. */
export function useAnnounceFocusPage(pageId: string | null | undefined): void {
  const { announcePage } = useFocusMode()
  useEffect(() => (pageId ? announcePage(pageId) : undefined), [pageId, announcePage])
}
