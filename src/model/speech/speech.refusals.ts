import { allBut, type Refusals, to } from '../testing/refusals.ts';

const notAdmins = (name: string) =>
  to(allBut('root', 'admin', 'colleague', 'strangeAdmin'), 403, `${name} - Unauthorized`);

export default {
  getAvailableVoices: { args: [], refused: notAdmins('getAvailableVoices') },
  getSettingsTTSVoices: { args: [], refused: notAdmins('getSettingsTTSVoices') },
  setTTSVoices: { args: [{ nl: 'Daan' }, {}], refused: notAdmins('setTTSVoices') },
  getTTSUpdatesAll: {
    args: ['typeA'],
    refused: {
      ...notAdmins('getTTSUpdatesAll'),
      ...to(['strangeAdmin'], 404, 'No application found for given ID'),
    },
  },
  initiatePushTTS: { args: [['locationA'], ['nl']], refused: notAdmins('initiatePushTTS') },
} satisfies Refusals;
