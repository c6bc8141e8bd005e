import GLib from 'gi://GLib?version=2.0'
import Gtk from 'gi://Gtk?version=3.0'
import WebKit2 from 'gi://WebKit2?version=4.1'
import { chooseFiles } from './fileChooser.ts'

/** Lets the user choose where to save the files that the web page offers as downloads. */
export function saveDownloads(view: WebKit2.WebView, window: Gtk.Window) {
  const { DIRECTORY_DOWNLOAD } = GLib.UserDirectory
  view.get_context().connect('download-started', (_, download) => {
    download.set_allow_overwrite(true)
    download.connect('decide-destination', (_, name) => {
      void chooseFiles(window, 'Save file', Gtk.FileChooserAction.SAVE, DIRECTORY_DOWNLOAD, (dialog) => {
        dialog.set_do_overwrite_confirmation(true)
        dialog.set_current_name(name)
      }).then(([file]) => {
        if (file) download.set_destination(file.get_uri())
        else download.cancel()
      })
      return true
    })
    download.connect('failed', (_, error) => {
      if (!error.matches(WebKit2.DownloadError, WebKit2.DownloadError.CANCELLED_BY_USER)) showFailure(window)
    })
  })
}

function showFailure(window: Gtk.Window) {
  const dialog = new Gtk.MessageDialog({
    transient_for: window,
    modal: true,
    message_type: Gtk.MessageType.ERROR,
    buttons: Gtk.ButtonsType.CLOSE,
    text: 'The file could not be saved.',
    secondary_text: 'Is there room on the disk, and may you write to that folder?',
  })
  dialog.connect('response', () => dialog.destroy())
  dialog.show()
}
