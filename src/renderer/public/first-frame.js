/* global document, localStorage, matchMedia */
// The application arrives after the page's first frame, which would flash in the wrong theme. `lib/settings/theme` takes over from here.
{
  let mode
  try {
    mode = localStorage.getItem('nuvra:theme')
  } catch {
    // Without storage the system decides.
  }
  const fixed = mode === 'light' || mode === 'dark'
  const dark = fixed ? mode === 'dark' : matchMedia('(prefers-color-scheme: dark)').matches
  document.documentElement.classList.toggle('dark', dark)
  document.documentElement.style.colorScheme = dark ? 'dark' : 'light'
}
