import { expect, test } from 'vitest';
import type { ActionSettings } from './actions.ts';
import { picturesOf, withMovedPictures } from './moved-pictures.ts';
import { action, gameType } from './sample-game.ts';

const old = 'https://old.s3.amazonaws.com';
const own = 'https://own.s3.amazonaws.com';

test('icons and the pictures of actions move, each once, and nothing else', () => {
  const picture = { url: `${old}/a.png`, baseUrl: `${old}/`, path: 'a.png' };
  const gallery = [{ url: `${old}/c.png` }];
  const tell = (image: ActionSettings['image']) =>
    action('tell', ['t', 0, null], 'sendchatmessage', { image, images: gallery });
  const game = {
    gameType: gameType(),
    gameTypeProperties: [],
    gameTypeEvents: [],
    gameTypeEventActions: [tell(picture), tell({ en: picture, nl: { url: `${old}/b.png` } }), tell(undefined)],
    icons: [{ _id: 'icon', url: `${old}/a.png` }],
  };
  expect(picturesOf(game)).toEqual([`${old}/a.png`, `${old}/b.png`]);

  // The second picture could not be copied.
  const moved = withMovedPictures(
    game,
    new Map([
      [`${old}/a.png`, `${own}/a.png`],
      [`${old}/b.png`, `${old}/b.png`],
    ]),
  );
  const movedPicture = { url: `${own}/a.png`, baseUrl: `${own}/`, path: 'a.png' };
  expect(moved.icons).toEqual([{ _id: 'icon', url: `${own}/a.png` }]);
  expect(moved.gameTypeEventActions).toEqual([
    tell(movedPicture),
    tell({ en: movedPicture, nl: { url: `${old}/b.png` } }),
    tell(undefined),
  ]);
});
