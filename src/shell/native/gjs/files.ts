import Gio from 'gi://Gio?version=2.0'
import GLib from 'gi://GLib?version=2.0'
import WebKit2 from 'gi://WebKit2?version=4.1'
import type { FileAnswer } from '../protocol.ts'
import type { Host } from './host.ts'

const SCHEME = 'nuvra-app'
export const HOME = `${SCHEME}://app/`

/** Serves the files of the interface. The host finds each file, and this process reads it. */
export function serveFiles(context: WebKit2.WebContext, host: Host) {
  const security = context.get_security_manager()
  security.register_uri_scheme_as_secure(SCHEME)
  security.register_uri_scheme_as_cors_enabled(SCHEME)
  context.register_uri_scheme(SCHEME, (request) => {
    const address = request.get_uri()
    const found = address.startsWith(HOME)
      ? host.request('readFile', address.slice(HOME.length - 1))
      : Promise.resolve(null)
    found.then((file) => answer(request, file)).catch(() => answer(request, null))
  })
}

function answer(request: WebKit2.URISchemeRequest, file: FileAnswer | null) {
  const response = WebKit2.URISchemeResponse.new(open(file), -1)
  response.set_status(file ? 200 : 404, null)
  response.set_content_type(file?.type ?? 'text/plain')
  request.finish_with_response(response)
}

function open(file: FileAnswer | null) {
  if (file && 'file' in file) return Gio.File.new_for_path(file.file).read(null)
  return Gio.MemoryInputStream.new_from_bytes(new GLib.Bytes(GLib.base64_decode(file?.base64 ?? '')))
}
