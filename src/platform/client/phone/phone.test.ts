import { beforeEach, expect, test, vi } from 'vitest';
import { appPhone } from './app-phone.ts';
import { systemOf } from './browser-phone.ts';
import { type AppScript, scriptApp } from './scripted-app.ts';
import type { Phone } from './types.ts';

let script: AppScript;
let phone: Phone;
beforeEach(() => {
  vi.stubGlobal('document', Object.assign(new EventTarget(), { body: { style: {} } }));
  vi.stubGlobal('navigator', {});
  script = scriptApp();
  phone = appPhone();
  return phone.ready;
});

test('positions and headings come until they are stopped', async () => {
  const seen: unknown[] = [];
  const failed = () => seen.push('lost');
  const stop = phone.watchPosition(({ coords }) => seen.push([coords.latitude, coords.accuracy]), failed, 15_000);
  const stopCompass = phone.compass?.watch(heading => seen.push(heading), failed);
  script.move(52, 13, 8);
  script.losePosition();
  script.turn(90);
  stop();
  stopCompass?.();
  script.move(53, 13);
  script.turn(91);
  expect(seen).toEqual([[52, 8], 'lost', 90]);
  expect(await phone.compass?.heading()).toBe(91);
});

test('the scanner reads a code, switches its lamp, and says nothing when it is closed', async () => {
  await phone.scanner.open();
  const scan = phone.scanner.scan();
  script.showCode('fox');
  expect(await scan).toBe('fox');
  expect([await phone.scanner.switchLight(), await phone.scanner.switchLight()]).toEqual([true, false]);
  const next = phone.scanner.scan();
  await phone.scanner.close();
  expect(await next).toBeUndefined();
});

test('a picture is found at its address; a cancelled one fails with what the phone says', async () => {
  await expect(phone.camera?.takePicture('camera')).rejects.toBe('Selection cancelled.');
  await expect(phone.camera?.recordVideo({ seconds: 5, highQuality: false })).rejects.toEqual({ code: 3 });
  script.picture = new File(['x'], 'x.jpg');
  const address = (await phone.camera?.takePicture('gallery')) ?? '';
  expect(await phone.camera?.openFile(address)).toBe(script.picture);
  await expect(phone.camera?.openFile('file:///other')).rejects.toBeDefined();
});

test.each([
  ['Scripted phone', {}],
  // The newer way to the camera fails on this tablet.
  ['SM-T585', { camera2_enabled: false }],
])('an AR world opens on a %s, runs statements and tells when it is left', async (model, more) => {
  Object.assign(globalThis, { device: { model } });
  const { arWorlds } = phone;
  await arWorlds?.check();
  await arWorlds?.allow();
  await arWorlds?.open('https://world', () => arWorlds.close());
  arWorlds?.run('World.show()');
  script.leaveWorld();
  const setting = JSON.stringify({ camera_resolution: 'auto', camera_position: 'back', ...more });
  expect(script.done).toEqual([`load https://world image_tracking ${setting}`, 'run World.show()', 'close world']);
});

test('a phone is registered for notices by the push plugin of every age', async () => {
  const done: string[] = [];
  const ages = [
    {
      initialize: (id: string) => done.push(`newer ${id}`),
      Notifications: { requestPermission: async () => true },
    },
    {
      setAppId: (id: string) => done.push(`older ${id}`),
      promptForPushNotificationsWithUserResponse: (answered: (isAllowed: boolean) => void) => answered(true),
    },
  ];
  for (const OneSignal of ages) {
    Object.assign(globalThis, { plugins: { OneSignal } });
    expect(await phone.allowNotices?.('id')).toBe(true);
  }
  Object.assign(globalThis, { plugins: {} });
  expect(await phone.allowNotices?.('id')).toBe(false);
  expect(done).toEqual(['newer id', 'older id']);
});

test('the last listener alone hears the back button', () => {
  const heard: string[] = [];
  const stops = ['page', 'picture'].map(name => phone.onBack(() => heard.push(name)));
  script.pressBack();
  stops[1]?.();
  script.pressBack();
  stops[0]?.();
  script.pressBack();
  expect(heard).toEqual(['picture', 'page']);
});

test('the app tells what the camera gave while it was ended', () => {
  const pending = { pluginServiceName: 'Camera', pluginStatus: 'OK', result: 'file:///x.jpg' } as const;
  script.comeBack(pending);
  const taken: unknown[] = [];
  const take = () => taken.push(phone.camera?.takePendingResult());
  take();
  const stop = phone.onResume(take);
  script.comeBack(pending);
  stop();
  script.comeBack();
  expect(taken).toEqual([pending, pending]);
});

test.each([
  ['Mozilla/5.0 (Linux; Android 14; Pixel 8)', 5, 'Android'],
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X)', 5, 'iOS'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 5, 'iOS'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 0, 'other'],
])('%s is known for what it is (%i)', (agent, touchPoints, system) => {
  expect(systemOf(agent, touchPoints)).toBe(system);
});
