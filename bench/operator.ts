// The operator at the back office, in a process of its own: opens one page after the other for as long as its parent listens.

import { setTimeout as sleep } from 'node:timers/promises';
import { when } from 'mobx';
import { WebSocket } from 'ws';
import { published } from '#model/published.ts';
import '#model/registry.ts';
import { checkCreditExceeded } from '#model/office/credit-operations.ts';
import { writeMonth } from '#model/office/months.ts';
import { TrovelRoot } from '#model/partitions.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { memoryStorage } from '#platform/client/storage.ts';
import type { Wanted } from '#platform/shared/publications.ts';
import { wantedSubscriptions } from '../src/app/role-subscriptions.ts';

export interface Desk {
  url: string;
  login: string;
}

let received = 0;

class CountingSocket extends WebSocket {
  constructor(url: string) {
    super(url);
    this.on('message', message => {
      received += (message as Buffer).length;
    });
  }
}

const pages: Wanted[][] = [
  [],
  [
    published.GroupStats({
      period: writeMonth(Date.now()),
      paging: { itemsPerPage: 25, page: 0, billingTag: 'all' },
      partition: TrovelRoot,
    }),
  ],
  [published.Transactions({ partition: TrovelRoot, account: 'all' })],
];

/** Gives the megabytes that the first page took. */
async function visit({ url, login }: Desk): Promise<number> {
  const storage = memoryStorage();
  storage.setItem('login', login);
  received = 0;
  const browser = createNodeClient({ url, storage, WebSocket: CountingSocket });
  await when(() => browser.user !== undefined);
  const home = { page: { name: 'adminMain', params: {} }, groupsLimit: 50, maxDays: 1, findGroup: () => undefined };
  const always = wantedSubscriptions({ ...home, user: browser.user });
  const list = browser.subscriptionList();
  let homeSize = 0;
  for (const own of pages) {
    list.set([...always, ...own]);
    await Promise.all([browser.call(checkCreditExceeded), when(() => list.ready)]);
    homeSize ||= received / 1e6;
    await sleep(500);
  }
  browser.close();
  return homeSize;
}

process.on('message', async (desk: Desk) => {
  for (;;) process.send?.(await visit(desk));
});
process.on('disconnect', () => process.exit());
