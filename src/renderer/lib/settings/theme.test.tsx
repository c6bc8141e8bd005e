import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { fillStorage } from '../../../../test/renderer/storage'
import { ThemeProvider, useTheme } from './theme'

const root = document.documentElement
const appliedTheme = () => [root.classList.contains('dark'), root.dataset['accent'], root.style.colorScheme]
const open = () => renderHook(useTheme, { wrapper: ThemeProvider }).result

afterEach(() => {
  root.classList.remove('dark')
})

it('restores the stored choice, and uses the defaults for unknown values', () => {
  localStorage.setItem('nuvra:theme', 'dark')
  localStorage.setItem('nuvra:accent', 'iris')
  open()
  expect(appliedTheme()).toEqual([true, 'iris', 'dark'])
  localStorage.setItem('nuvra:theme', 'sepia')
  localStorage.setItem('nuvra:accent', 'beige')
  expect(open().current).toMatchObject({ mode: 'system', accent: 'sage' })
})

it('takes over the choice of another window', () => {
  const theme = open()
  localStorage.setItem('nuvra:theme', 'dark')
  act(() => void dispatchEvent(new StorageEvent('storage', { key: 'nuvra:theme' })))
  expect([theme.current.mode, appliedTheme()[0]]).toEqual(['dark', true])
})

it('stores and applies a choice, and changes nothing if it cannot be stored', () => {
  const theme = open()
  act(() => theme.current.setMode('dark'))
  expect([appliedTheme()[0], localStorage.getItem('nuvra:theme')]).toEqual([true, 'dark'])
  fillStorage()
  act(() => theme.current.setMode('light'))
  act(() => theme.current.setAccent('rose'))
  expect(theme.current).toMatchObject({ mode: 'dark', accent: 'sage' })
})
