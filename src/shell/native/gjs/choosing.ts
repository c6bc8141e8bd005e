import type Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'

/** A native dialog is no widget: without a reference of our own it is collected while the user still looks at it. */
const open = new Set<Gtk.FileChooserNative>()
const lastFolders = new Map<GLib.UserDirectory, string>()

/**
 * Asks the user for files in the desktop's own chooser; none when the user cancels. It begins in one of the user's
 * folders, later where the user last chose something.
 */
export function chooseFiles(
  window: Gtk.Window | null,
  title: string,
  action: Gtk.FileChooserAction,
  home: GLib.UserDirectory,
  prepare: (dialog: Gtk.FileChooserNative) => void,
) {
  const dialog = new Gtk.FileChooserNative({
    title,
    action,
    modal: true,
    ...(window && { transient_for: window }),
  })
  dialog.set_current_folder(lastFolders.get(home) ?? GLib.get_user_special_dir(home) ?? GLib.get_home_dir())
  prepare(dialog)
  open.add(dialog)
  return new Promise<Gio.File[]>((resolve) => {
    dialog.connect('response', (_, response) => {
      const files = response === (Gtk.ResponseType.ACCEPT as number) ? dialog.get_files() : []
      const folder = files[0]?.get_parent()?.get_path()
      if (folder) lastFolders.set(home, folder)
      open.delete(dialog)
      dialog.destroy()
      resolve(files)
    })
    dialog.show()
  })
}

/** The paths of existing files, which are audio files so far. */
export async function pickFiles(
  window: Gtk.Window | null,
  { title, filterName, extensions }: { title: string; filterName: string; extensions: readonly string[] },
) {
  const filter = new Gtk.FileFilter()
  filter.set_name(filterName)
  // Patterns know no "ignore case".
  const anyCase = (letter: string) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`
  for (const extension of extensions) filter.add_pattern(`*.${extension.replace(/[a-z]/gi, anyCase)}`)

  const { DIRECTORY_MUSIC } = GLib.UserDirectory
  const files = await chooseFiles(window, title, Gtk.FileChooserAction.OPEN, DIRECTORY_MUSIC, (dialog) => {
    dialog.set_select_multiple(true)
    dialog.add_filter(filter)
  })
  return files.map((file) => file.get_path()).filter((path) => path !== null)
}
