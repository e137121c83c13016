import type { IncomingMessage } from 'node:http';
import { BlockList, isIP } from 'node:net';
import { networkInterfaces } from 'node:os';

/** Networks that are nobody's on the open internet: this machine, its surroundings, groups of receivers, examples. */
const notPublic = {
  ipv4: [
    '0.0.0.0/8',
    '10.0.0.0/8',
    '100.64.0.0/10',
    '127.0.0.0/8',
    '169.254.0.0/16',
    '172.16.0.0/12',
    '192.0.0.0/24',
    '192.0.2.0/24',
    '192.88.99.0/24',
    '192.168.0.0/16',
    '198.18.0.0/15',
    '198.51.100.0/24',
    '203.0.113.0/24',
    '224.0.0.0/3',
  ],
  ipv6: [
    '::/96',
    '64:ff9b:1::/48',
    '100::/64',
    '2001::/23',
    '2001:db8::/32',
    '2002::/16',
    '3fff::/20',
    '5f00::/16',
    'fc00::/7',
    'fe80::/9',
    'ff00::/8',
  ],
};

const special = new BlockList();
for (const [family, networks] of Object.entries(notPublic)) {
  for (const network of networks) {
    const [start = '', bits] = network.split('/');
    special.addSubnet(start, Number(bits), family as 'ipv4' | 'ipv6');
    // Networks without IPv4 reach the addresses of IPv4 under this prefix.
    if (family === 'ipv4') special.addSubnet(`64:ff9b::${start}`, 96 + Number(bits), 'ipv6');
  }
}

export const isPublicAddress = (address: string): boolean =>
  isIP(address) > 0 && !special.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4');

const home = new BlockList();
home.addSubnet('10.0.0.0', 8);
home.addSubnet('172.16.0.0', 12);
home.addSubnet('192.168.0.0', 16);

/** The addresses at which others in the same house or office reach a server that listens on this host. */
export function homeAddresses(host: string, networks = networkInterfaces()): string[] {
  return Object.entries(networks)
    .filter(([name]) => !/^(docker|br-|veth|virbr)/.test(name))
    .flatMap(([, addresses = []]) => addresses.map(({ address }) => address))
    .filter(address => isIP(address) === 4 && home.check(address) && ['0.0.0.0', '::', address].includes(host));
}

/**
 * The address of whoever asks. Proxies stand in the server's own network, and each names the one before it; what an
 * outside address says of others may be made up.
 */
export function callerAddress({ headers, socket }: Pick<IncomingMessage, 'headers' | 'socket'>): string {
  const hops = `${headers['x-forwarded-for'] ?? ''},${socket.remoteAddress ?? ''}`
    .split(',')
    .map(hop => hop.trim().replace(/^::ffff:(?=\d+\.)/i, ''))
    .filter(hop => isIP(hop));
  return hops.findLast(isPublicAddress) ?? hops[0] ?? '';
}
