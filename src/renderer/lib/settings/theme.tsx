import { createContext, use, useEffect, useState, type ReactNode } from 'react'
import { readText, writeText } from '../storage'

const MODE_KEY = 'nuvra:theme'
const ACCENT_KEY = 'nuvra:accent'
const DEFAULT_ACCENT = 'sage'

export const MODES = ['light', 'dark', 'system'] as const
export type ThemeMode = (typeof MODES)[number]

export const ACCENTS = [
  { id: 'sage', label: 'Sage', swatch: 'oklch(0.6765 0.083 169.6)' },
  { id: 'teal', label: 'Teal', swatch: 'oklch(0.6765 0.085 200)' },
  { id: 'ocean', label: 'Ocean', swatch: 'oklch(0.6765 0.095 240)' },
  { id: 'iris', label: 'Iris', swatch: 'oklch(0.6765 0.1 285)' },
  { id: 'orchid', label: 'Orchid', swatch: 'oklch(0.6765 0.105 330)' },
  { id: 'rose', label: 'Rose', swatch: 'oklch(0.6765 0.11 15)' },
  { id: 'amber', label: 'Amber', swatch: 'oklch(0.6765 0.115 70)' },
  { id: 'moss', label: 'Moss', swatch: 'oklch(0.6765 0.095 130)' },
] as const

interface ThemeValue {
  mode: ThemeMode
  accent: string
  setMode: (mode: ThemeMode) => void
  setAccent: (id: string) => void
  accents: typeof ACCENTS
}

const systemDark = typeof matchMedia === 'function' ? matchMedia('(prefers-color-scheme: dark)') : null

/** Applies the theme to the root element. Returns the mode that "system" stands for. */
function applyTheme(mode: ThemeMode, accent: string): 'light' | 'dark' {
  const resolved = mode === 'system' ? (systemDark?.matches ? 'dark' : 'light') : mode
  const root = document.documentElement
  root.classList.toggle('dark', resolved === 'dark')
  root.dataset['accent'] = accent
  root.style.colorScheme = resolved
  return resolved
}

const storedMode = (): ThemeMode => MODES.find((mode) => mode === readText(MODE_KEY)) ?? 'system'
const storedAccent = (): string => ACCENTS.find(({ id }) => id === readText(ACCENT_KEY))?.id ?? DEFAULT_ACCENT

applyTheme(storedMode(), storedAccent())

const ThemeContext = createContext<ThemeValue | null>(null)

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [mode, setMode] = useState(storedMode)
  const [accent, setAccent] = useState(storedAccent)

  useEffect(() => {
    const apply = () => void applyTheme(mode, accent)
    apply()
    if (mode !== 'system') return
    systemDark?.addEventListener('change', apply)
    return () => systemDark?.removeEventListener('change', apply)
  }, [mode, accent])

  // Another window may have changed the theme.
  useEffect(() => {
    const follow = () => {
      setMode(storedMode())
      setAccent(storedAccent())
    }
    addEventListener('storage', follow)
    return () => removeEventListener('storage', follow)
  }, [])

  const value: ThemeValue = {
    mode,
    accent,
    accents: ACCENTS,
    // A choice that cannot be stored is not applied.
    setMode: (next) => {
      if (writeText(MODE_KEY, next)) setMode(next)
    },
    setAccent: (next) => {
      if (writeText(ACCENT_KEY, next)) setAccent(next)
    },
  }
  return <ThemeContext value={value}>{children}</ThemeContext>
}

export function useTheme(): ThemeValue {
  const value = use(ThemeContext)
  if (!value) throw new Error('useTheme must be used inside <ThemeProvider>')
  return value
}
