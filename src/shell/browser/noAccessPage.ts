import mark from '../../renderer/assets/mark.svg?raw'

/** Shown in a browser that has no access. It cannot load any other file, so everything is inline. */
export const NO_ACCESS_PAGE = `<!doctype html>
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
  </style>
  <main>
    ${mark}
    <h1>This browser has not been let in yet.</h1>
    <p>Each address that Nuvra prints lets in one browser, once. Start Nuvra again: it prints a new address to open.</p>
  </main>
</html>
`
