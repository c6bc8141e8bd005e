/* global document, history, location, navigator, DOMParser, FormData, URLSearchParams */

// Everything works without this script; with it, nothing reloads and what was typed stays.

/** Puts the card of an answered page in the place of the one that shows, and what was typed back into it. */
function show(text) {
  const next = new DOMParser().parseFromString(text, 'text/html')
  const card = next.getElementById('card')
  if (!card) throw new Error('The answer is no page.')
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
  // Without a field the heading comes next, for whoever hears the page.
  const heading = document.querySelector('h1')
  heading.tabIndex = -1
  ;(field ?? heading).focus()
  fault?.select()
}

/** Once signed in, hands over to the application. The link stays for browsers that want a click first. */
function openNuvra() {
  const link = document.getElementById('open')
  if (link) location.href = link.href
}

let busy = false

/** Asks the server for the next card. Without an answer the one that shows stays as it is and says why. */
async function load(address, options) {
  if (busy) return
  busy = true
  const unreachable = document.getElementById('unreachable')
  unreachable.hidden = true
  try {
    const answer = await fetch(address, options)
    show(await answer.text())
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
    // Browsers offer the clipboard only to pages of this machine and to encrypted ones.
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
