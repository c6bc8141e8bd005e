import WebKit2 from 'gi://WebKit2?version=4.1'

const { ContextMenuAction: Action } = WebKit2
/** The items for text, links and images. Those for browsing (back, reload, new windows) are removed. */
const ALLOWED = [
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

/** Removes the browser's own items from the context menu. An empty menu is not shown. */
export function trimContextMenu(view: WebKit2.WebView) {
  view.connect('context-menu', (_, menu) => {
    for (const item of menu.get_items()) if (!ALLOWED.includes(item.get_stock_action())) menu.remove(item)
    return menu.get_n_items() === 0
  })
}
