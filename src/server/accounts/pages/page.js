/* global document, history, location, navigator, DOMParser, FormData, URLSearchParams */

// All pages work without this script. With it, they change without a reload, and typed text stays.

/** Replaces the visible card with the one of the given page, and keeps what was typed. */
function show(text) {
  const next = new DOMParser().parseFromString(text, 'text/html')
  const card = next.getElementById('card')
  if (!card) throw new Error('The response is not one of these pages.')
  const typed = [...document.querySelectorAll('#email, #password')].map(({ id, value }) => [id, value])
  document.title = next.title
  document.getElementById('card').replaceWith(card)
  openNuvra()
  for (const [id, value] of typed) {
    const field = document.getElementById(id)
    if (field) field.value = value
  }
  const fault = document.querySelector('[aria-invalid]')
  const fields = [...document.querySelectorAll('form .field')]
  const field = fault ?? fields.find(({ value }) => !value) ?? fields.at(-1)
  // Without a field, the heading gets the focus, so that screen readers read the new card.
  const heading = document.querySelector('h1')
  heading.tabIndex = -1
  ;(field ?? heading).focus()
  fault?.select()
}

/** After the sign-in, opens the application through its link. Some browsers require a click, so the link stays. */
function openNuvra() {
  const link = document.getElementById('open')
  if (link) location.href = link.href
}

let busy = false

/** Loads the next card. If the server does not respond, the current one stays and says so. */
async function load(address, options) {
  if (busy) return
  busy = true
  const unreachable = document.getElementById('unreachable')
  unreachable.hidden = true
  try {
    const response = await fetch(address, options)
    show(await response.text())
    if (!options) history.replaceState(null, '', address)
  } catch {
    unreachable.hidden = false
  } finally {
    busy = false
  }
}

document.addEventListener('submit', (event) => {
  event.preventDefault()
  const form = event.target
  void load(form.action, { method: 'POST', body: new URLSearchParams(new FormData(form)) })
})

document.addEventListener('click', async (event) => {
  const { target } = event
  const reveal = target.closest('.reveal')
  if (reveal) {
    const shown = reveal.toggleAttribute('data-on')
    document.getElementById('password').type = shown ? 'text' : 'password'
    reveal.ariaPressed = shown
    return
  }
  const link = target.closest('a')
  if (link?.origin === location.origin && !event.ctrlKey && !event.metaKey) {
    event.preventDefault()
    await load(link.href)
    return
  }
  const copy = target.closest('#copy')
  if (copy) {
    const code = document.getElementById('code')
    // Browsers offer the clipboard only to pages from this machine or over HTTPS.
    if (navigator.clipboard) await navigator.clipboard.writeText(code.value)
    else {
      code.select()
      document.execCommand('copy')
    }
    const label = copy.querySelector('span')
    copy.dataset.on = ''
    label.textContent = 'Copied'
    setTimeout(() => {
      delete copy.dataset.on
      label.textContent = 'Copy'
    }, 2000)
  }
})

openNuvra()
