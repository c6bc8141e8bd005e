const UNTRUSTED =
  'this machine does not trust its certificate. If you made the certificate yourself, add the certificate of your authority to this system and to your browser, and set NODE_EXTRA_CA_CERTS to the file of that certificate'

/** The codes that Node.js gives to failed requests, in the words of users. */
const FAULTS: Record<string, string> = {
  DEPTH_ZERO_SELF_SIGNED_CERT: UNTRUSTED,
  SELF_SIGNED_CERT_IN_CHAIN: UNTRUSTED,
  UNABLE_TO_GET_ISSUER_CERT: UNTRUSTED,
  UNABLE_TO_GET_ISSUER_CERT_LOCALLY: UNTRUSTED,
  UNABLE_TO_VERIFY_LEAF_SIGNATURE: UNTRUSTED,
  CERT_HAS_EXPIRED: 'its certificate has expired',
  CERT_NOT_YET_VALID: "its certificate is not valid yet. Is this machine's clock right?",
  ERR_TLS_CERT_ALTNAME_INVALID: 'its certificate belongs to another name',
  ERR_SSL_WRONG_VERSION_NUMBER: 'it does not use https there',
  ERR_SSL_PACKET_LENGTH_TOO_LONG: 'it does not use https there',
  ENOTFOUND: 'there is no server with this name',
  EAI_AGAIN: 'its name cannot be looked up. Is this machine online?',
  ECONNREFUSED: 'it refuses the connection. Is the server running?',
  EHOSTUNREACH: 'there is no way to it from this network',
  ENETUNREACH: 'there is no way to it from this network',
}

/** Says why `fetch` has failed: what is wrong with the server, or with the way to it. */
export function connectionFault(error: unknown): string {
  const { cause = error, name } = error as Error
  const { code = '', message } = cause as NodeJS.ErrnoException
  if (name === 'TimeoutError' || /TIMEDOUT|TIMEOUT/.test(code)) return 'it does not respond'
  return FAULTS[code] ?? (code || message)
}
