import { expect, test } from 'vitest';
import { chosenRate, type SettingValues, settingOf, settingValuesOf } from './setting-values.ts';

test('new settings have the usual values, and come back as they were stored', () => {
  const values: SettingValues = {
    ...settingValuesOf(undefined),
    teamMaking: 'main',
    templates: { en: '7' },
    groupFields: ['phone'],
  };
  const sent = settingOf(values, 'icon');
  expect(sent).toMatchObject({
    gameTypeId: 'none',
    gameId: 'none',
    gameSettings: {
      groupTeamCount: 0,
      groupDayCount: 30,
      groupMakeTeamsMode: 'teams',
      groupMainMode: true,
      groupMailTemplate: { templateId: { en: '7' } },
      groupIconId: 'icon',
    },
  });
  expect(settingValuesOf({ _id: 'one', supplier: 'BOKUN', partition: 'acme', ...sent })).toEqual(values);
});

const experiences = [
  { id: '11', name: 'City tour', rates: [{ id: '21', name: 'Team' }] },
  { id: '13', name: 'Museum', rates: [] },
];

test.each<[experienceId: string, experienceRateId: string, names: object | undefined]>([
  ['11', '21', { experienceName: 'City tour', experienceRateId: '21', experienceRateName: 'Team' }],
  ['11', '', undefined],
  ['12', '21', undefined],
  // It had rates once.
  ['13', '31', { experienceName: 'Museum', experienceRateId: '', experienceRateName: '' }],
])('a rate counts when the booking account has it: %s, %s', (experienceId, experienceRateId, names) => {
  expect(chosenRate({ ...settingValuesOf(undefined), experienceId, experienceRateId }, experiences)).toEqual(names);
});
