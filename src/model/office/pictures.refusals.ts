import { allBut, type Refusals, to } from '../testing/refusals.ts';

const admins = ['root', 'admin', 'colleague', 'strangeAdmin'] as const;
const notAdmins = (name: string, code = 403) => to(allBut(...admins), code, `${name} - Unauthorized`);

export default {
  insertIcon: {
    args: [{ url: 'https://files.example/flag.png', gameTypeIds: ['typeA'] }],
    refused: { ...notAdmins('insertIcon'), ...to(['strangeAdmin'], 403, 'insertIcon - Unauthorized') },
  },
  checkIconAlreadyPresent: { args: ['typeA', 'flag.png'], refused: {} },
  createARItem: { args: ['Flag', 'image-tracking', '', 'picture'], refused: notAdmins('createARItem', 422) },
  removeARItem: { args: ['tracker'], refused: notAdmins('removeARItem') },
  updateARItemMindFile: { args: ['tracker', 'file', 3], refused: notAdmins('updateARItemMindFile') },
  getMindFileUrlForId: {
    args: ['tracker'],
    refused: to(['nobody', 'api'], 403, 'getMindFileUrlForId - Unauthorized'),
  },
} satisfies Refusals;
