import { expect, test } from 'vitest'
import { feedFault } from './package.js'

test.each([
  ['https://nuvra.example.com/releases.json', '1.2.3', undefined],
  ['http://127.0.0.1:8080/releases.json', '1.2.3', undefined],
  ['http://nuvra.example.com/releases.json', '1.2.3', 'https://'],
  ['nuvra.example.com/releases.json', '1.2.3', 'https://'],
  ['https://nuvra.example.com/updates/', '1.2.3', 'address of a file'],
  ['https://nuvra.example.com/updates', '1.2.3', 'address of a file'],
  ['https://nuvra.example.com', '1.2.3', 'address of a file'],
  ['https://nuvra.example.com/download?file=releases', '1.2.3', undefined],
  // `fetch` refuses such an address.
  ['https://anna:secret@nuvra.example.com/releases.json', '1.2.3', 'password'],
  ['https://nuvra.example.com/releases.json', '1.2.3-beta', '1.2.3-beta'],
])('a feed at %s with version %s', (feed, version, fault) => {
  const result = feedFault(feed, version)
  if (fault === undefined) expect(result).toBeUndefined()
  else expect(result).toContain(fault)
})
