import WebKit2 from 'gi://WebKit2?version=4.1'

const { ContextMenuAction: Action } = WebKit2
/** What helps with text and links; browsing (back, reload, new windows) has no place here. */
const KEPT = [
  Action.CUT,
  Action.COPY,
  Action.PASTE,
  Action.PASTE_AS_PLAIN_TEXT,
  Action.DELETE,
  Action.SELECT_ALL,
  Action.COPY_LINK_TO_CLIPBOARD,
  Action.COPY_IMAGE_TO_CLIPBOARD,
  Action.INSERT_EMOJI,
]

/** Cuts the browser's context menu down to what an application offers; none when nothing is left. */
export function trimContextMenu(view: WebKit2.WebView) {
  view.connect('context-menu', (_, menu) => {
    for (const item of menu.get_items()) if (!KEPT.includes(item.get_stock_action())) menu.remove(item)
    return menu.get_n_items() === 0
  })
}
