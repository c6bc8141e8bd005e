import type Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'

/** Keeps open dialogs from being garbage collected. They are not widgets, so GTK holds no reference to them. */
const open = new Set<Gtk.FileChooserNative>()
const lastFolders = new Map<GLib.UserDirectory, string>()

/**
 * Shows the desktop's file chooser. Resolves to an empty list if the user cancels. The chooser starts in the folder
 * `home`, and later in the one where the user last chose a file.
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

/** Lets the user pick existing files and resolves to their paths. So far these are always audio files. */
export async function pickFiles(
  window: Gtk.Window | null,
  { title, filterName, extensions }: { title: string; filterName: string; extensions: readonly string[] },
) {
  const filter = new Gtk.FileFilter()
  filter.set_name(filterName)
  // The patterns are case-sensitive.
  const anyCase = (letter: string) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`
  for (const extension of extensions) filter.add_pattern(`*.${extension.replace(/[a-z]/gi, anyCase)}`)

  const { DIRECTORY_MUSIC } = GLib.UserDirectory
  const files = await chooseFiles(window, title, Gtk.FileChooserAction.OPEN, DIRECTORY_MUSIC, (dialog) => {
    dialog.set_select_multiple(true)
    dialog.add_filter(filter)
  })
  return files.map((file) => file.get_path()).filter((path) => path !== null)
}
