/*
 * Builds complete HTML pages with a logo, a heading and a short message, for a browser that does
 * not get the interface at this point. Both pages fill the same template, which puts the title,
 * the text and the source of the logo into the markup as they are, so whatever is passed in must
 * already be valid HTML. One page is a constant, while the other is built for each call from its
 * packages and its link.
 */
import mark from '../../renderer/assets/mark.svg?raw'

/** A page with one message. A browser without access cannot load any other file, so everything is inline. */
const plainPage = (title: string, text: string) => `<!doctype html>
<html lang="en">
  <meta charset="utf-8" />
  <meta name="viewport" content="width=device-width" />
  <title>Nuvra</title>
  <style>
    :root {
      color-scheme: light dark;
    }
    body {
      display: grid;
      grid-template-columns: minmax(0, 392px);
      place-content: center;
      box-sizing: border-box;
      min-height: 100dvh;
      margin: 0;
      padding: 32px 16px;
      background: linear-gradient(100deg, #472238, #822f3f 36%, #bf533a 70%, #da924f);
      font: 14px/20px 'Inter Variable', Inter, system-ui, sans-serif;
      text-align: center;
    }
    main {
      padding: 36px;
      border-radius: 22px;
      background: light-dark(#ffffff, #1c1c1c);
      box-shadow: 0 24px 60px -12px rgb(0 0 0 / 0.4);
      color: light-dark(#52504b, #bdbbb7);
      text-wrap: balance;
    }
    svg {
      width: 64px;
    }
    h1 {
      margin: 16px 0 8px;
      color: light-dark(#21201d, #edecea);
      font: 640 20px/25px 'Hanken Grotesk Variable', 'Hanken Grotesk', system-ui, sans-serif;
    }
    p {
      margin: 0;
    }
    p + p {
      margin-top: 12px;
    }
    code {
      white-space: nowrap;
      color: light-dark(#21201d, #edecea);
      font: 13px/20px ui-monospace, monospace;
    }
    a {
      display: inline-block;
      margin-top: 10px;
      border-radius: 8px;
      padding: 10px 20px;
      background: #2c7a62;
      color: #ffffff;
      font-weight: 500;
      text-decoration: none;
    }
  </style>
  <main>
    ${mark}
    <h1>${title}</h1>
    ${text}
  </main>
</html>
`

/**
 * Built once, when the module loads, since nothing in it depends on the request. The server sends
 * it with status 403 to a browser without the cookie, unless a valid invitation redirects that
 * browser first, and also when the key in the address is empty.
 */
export const NO_ACCESS_PAGE = plainPage(
  'This browser has not been let in yet.',
  '<p>Each address that Nuvra prints lets in one browser, once. Start Nuvra again: it prints a new address to open.</p>',
)

/** Tells the user why Nuvra does not open its own window. `address` leads on to the interface. */
export const missingPackagesPage = (packages: string[], address: string): string =>
  plainPage(
    'Nuvra runs in your browser.',
    `<p>Its own window needs packages that are missing on this computer. On Debian and Ubuntu, this command installs them:</p>
    <p>${['sudo apt install', ...packages].map((part) => `<code>${part}</code>`).join(' ')}</p>
    <p>Then restart the computer. Until then, you can use Nuvra here.</p>
    <p><a href="${address}">Open Nuvra</a></p>`,
  )
