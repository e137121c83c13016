import type { Phone } from '#platform/client/phone/phone.ts';
import { demoPlace } from './demo-game.ts';

const nothing = () => {};

/** The parts of a phone that would ask the person at the desk for something, or change their computer. */
export const demoPhone: Partial<Phone> = {
  watchPosition(found) {
    const { lat: latitude, lng: longitude } = demoPlace;
    const unknown = { altitude: null, altitudeAccuracy: null, heading: null, speed: null };
    const coords = { latitude, longitude, accuracy: 5, ...unknown };
    found({ coords: { ...coords, toJSON: () => coords }, timestamp: Date.now() });
    return nothing;
  },
  keepAwake: () => nothing,
  // The camera takes no picture here: the preview waits for one as long as it lives.
  camera: {
    takePicture: () => new Promise(nothing),
    recordVideo: () => new Promise(nothing),
    openFile: () => new Promise(nothing),
    cleanUp: nothing,
    takePendingResult: () => undefined,
  },
};
