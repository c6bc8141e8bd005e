import type Gio from 'gi://Gio?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'

/** A native dialog is no widget: without a reference of our own it is collected while the user still looks at it. */
const open = new Set<Gtk.FileChooserNative>()

/** Asks the user for files in the desktop's own chooser; none when the user cancels. */
export function chooseFiles(
  window: Gtk.Window | null,
  title: string,
  action: Gtk.FileChooserAction,
  prepare: (dialog: Gtk.FileChooserNative) => void,
) {
  const dialog = new Gtk.FileChooserNative({
    title,
    action,
    modal: true,
    ...(window && { transient_for: window }),
  })
  prepare(dialog)
  open.add(dialog)
  return new Promise<Gio.File[]>((resolve) => {
    dialog.connect('response', (_, response) => {
      resolve(response === (Gtk.ResponseType.ACCEPT as number) ? dialog.get_files() : [])
      open.delete(dialog)
      dialog.destroy()
    })
    dialog.show()
  })
}

export async function pickFiles(
  window: Gtk.Window | null,
  { title, filterName, extensions }: { title: string; filterName: string; extensions: readonly string[] },
) {
  const filter = new Gtk.FileFilter()
  filter.set_name(filterName)
  // Patterns know no "ignore case".
  for (const extension of extensions) {
    filter.add_pattern(
      `*.${extension.replace(/[a-z]/gi, (sign) => `[${sign.toLowerCase()}${sign.toUpperCase()}]`)}`,
    )
  }
  const files = await chooseFiles(window, title, Gtk.FileChooserAction.OPEN, (dialog) => {
    dialog.set_select_multiple(true)
    dialog.add_filter(filter)
  })
  return files.map((file) => file.get_path()).filter((path) => path !== null)
}
