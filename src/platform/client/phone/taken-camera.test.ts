import { afterEach, expect, test, vi } from 'vitest';
import { eventually } from '#tests/support/eventually.ts';
import { openAfterCall } from './taken-camera.ts';

afterEach(() => void vi.unstubAllGlobals());

test('a camera that a phone call has taken opens anew once the page shows and the call is over', async () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'hidden' });
  vi.stubGlobal('document', page);
  vi.spyOn(console, 'warn').mockReturnValue();
  const track = Object.assign(new EventTarget(), { readyState: 'live' });
  const open = vi.fn().mockRejectedValueOnce(new Error('The call goes on')).mockResolvedValue(undefined);
  const stop = openAfterCall(track as unknown as MediaStreamTrack, open);
  const show = (visibilityState: string) => {
    page.visibilityState = visibilityState;
    page.dispatchEvent(new Event('visibilitychange'));
  };
  show('visible');
  show('hidden');
  track.readyState = 'ended';
  track.dispatchEvent(new Event('ended'));
  expect(open).not.toHaveBeenCalled();
  show('visible');
  expect(open).toHaveBeenCalledTimes(1);
  await eventually(() => {
    show('visible');
    expect(open).toHaveBeenCalledTimes(2);
  });
  stop();
  show('visible');
  expect(open).toHaveBeenCalledTimes(2);
});
