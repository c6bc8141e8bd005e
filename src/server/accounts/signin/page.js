/* global document, history, location, navigator, DOMParser, FormData, URLSearchParams */

// Everything works without this script; with it, nothing reloads and what was typed stays.

/** Puts the card of an answered page in the place of the one that shows. */
function show(text) {
  const next = new DOMParser().parseFromString(text, 'text/html')
  document.title = next.title
  document.getElementById('card').replaceWith(next.getElementById('card'))
  ready()
}

function ready() {
  const open = document.getElementById('open')
  if (open) {
    open.focus({ preventScroll: true, focusVisible: false })
    location.href = open.href
    return
  }
  const field = document.querySelector('[aria-invalid]') ?? document.querySelector('[autofocus]')
  field?.focus()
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
  const other = target.closest('#other')
  if (other) {
    event.preventDefault()
    const email = document.getElementById('email').value
    await load(other.href)
    history.replaceState(null, '', other.href)
    document.getElementById('email').value = email
    if (email) document.getElementById('password').focus()
    return
  }
  const copy = target.closest('#copy')
  if (copy) {
    const code = document.getElementById('code')
    code.select()
    await navigator.clipboard.writeText(code.value)
    const label = copy.querySelector('span')
    copy.dataset.on = ''
    label.textContent = 'Copied'
    setTimeout(() => {
      delete copy.dataset.on
      label.textContent = 'Copy'
    }, 2000)
  }
})

ready()
