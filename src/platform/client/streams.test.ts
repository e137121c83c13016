import { expect, test, vi } from 'vitest';
import { ScriptedServer, settled } from './scripted-server.ts';

test('one stream for each name, heard by event until it is stopped', async () => {
  const fault = vi.spyOn(console, 'error').mockReturnValue();
  const server = new ScriptedServer();
  const client = server.client();
  const alerts = client.stream('Alerts');
  expect(client.stream('Alerts')).toBe(alerts);
  await settled();
  const heard: unknown[] = [];
  alerts.on('a', () => {
    throw new Error('A broken screen');
  });
  const end = alerts.on('a', alert => heard.push(alert));
  const endOther = alerts.on('b', alert => heard.push(alert));
  const ring = async (event: string, payload: unknown) => {
    server.line.say({ kind: 'event', stream: 'Alerts', event, payload });
    await settled();
  };
  await ring('a', 1);
  await ring('b', 2);
  await ring('c', 3);
  expect(heard).toEqual([1, 2]);
  expect(fault).toHaveBeenCalledOnce();
  end();
  endOther();
  await ring('a', 4);
  expect(server.line.heard('unlisten').map(({ event }) => event)).toEqual(['b']);
  alerts.stopAll();
  await ring('a', 5);
  expect(heard).toEqual([1, 2]);
  expect(server.line.heard('listen').map(({ event }) => event)).toEqual(['a', 'b']);
  expect(server.line.heard('unlisten').map(({ event }) => event)).toEqual(['b', 'a']);
});
