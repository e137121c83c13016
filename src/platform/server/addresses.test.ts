import { expect, test } from 'vitest';
import { homeAddresses } from './addresses.ts';

test.each([
  ['0.0.0.0', ['192.168.1.5', '10.0.0.7']],
  ['::', ['192.168.1.5', '10.0.0.7']],
  ['10.0.0.7', ['10.0.0.7']],
  ['127.0.0.1', []],
])('phones in the house reach a server that listens on %s at %j', (host, addresses) => {
  const network = (...found: string[]) => found.map(address => ({ address }) as never);
  const networks = {
    lo: network('127.0.0.1', '::1'),
    wlan0: network('192.168.1.5', 'fe80::1'),
    eth0: network('10.0.0.7', '203.0.113.9'),
    docker0: network('172.17.0.1'),
  };
  expect(homeAddresses(host, networks)).toEqual(addresses);
});
