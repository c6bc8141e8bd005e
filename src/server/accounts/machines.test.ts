import { expect, test } from 'vitest'
import { machineOf } from './machines.ts'

test.each([
  {
    ip: '10.0.0.1',
    same: ['10.0.0.1:4711', '::ffff:10.0.0.1', '[::ffff:10.0.0.1]:4711'],
    others: ['10.0.0.2', '10.0.0.11', '::ffff:10.0.0.2', '2001:db8::1'],
  },
  {
    ip: '2001:db8::1',
    same: ['2001:db8::2:0:0:1', '[2001:db8::7]:443', '2001:db8:0:0:1:2:3:4'],
    others: ['2001:db8:0:1::1', '2001:db8:1::1', '2001::db8:0:0:1'],
  },
  { ip: '::ffff:a00:1', same: [], others: ['::ffff:a00:2', '::1'] },
])('recognises all addresses of the machine behind $ip, and no others', ({ ip, same, others }) => {
  expect([...same, ...others].filter((other) => machineOf(other) === machineOf(ip))).toEqual(same)
})
