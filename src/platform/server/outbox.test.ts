import { expect, test } from 'vitest';
import type { WebSocket } from 'ws';
import { Frame } from './live/result.ts';
import { Outbox } from './outbox.ts';

test('what was told while messages were held back leaves with them, or leads to a question that holds them further', () => {
  const sent: unknown[] = [];
  const socket = { OPEN: 1, readyState: 1, bufferedAmount: 0, send: (message: unknown) => sent.push(String(message)) };
  let catchUp = () => {};
  const outbox = new Outbox(socket as unknown as WebSocket, () => catchUp());
  const add = (query: string) => outbox.add(Frame.of({ kind: 'forget', query }));

  const release = outbox.hold();
  add('first half');
  let goOn = () => {};
  catchUp = () => {
    catchUp = () => {};
    add('second half');
    goOn = outbox.hold();
  };
  release();
  expect(sent).toEqual([]);
  goOn();
  expect(sent).toEqual([expect.stringMatching(/first half.*second half/)]);
});
