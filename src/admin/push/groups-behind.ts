import { i18n } from '#core/i18n/i18n.ts';
import { allLacks, hasAny } from '#model/push/lacks.ts';
import type { OutdatedLocation } from '#model/push/push-operations.ts';
import { parted, usualFields } from './fields.ts';

const mostNames = 10;

/** Says how many groups of these Locations lack changes, and which of those play. */
export function groupsBehind(locations: readonly OutdatedLocation[]): string {
  const planned = locations.reduce((sum, { groups }) => sum + groups, 0);
  const playing = locations.flatMap(location => location.playing ?? []);
  const names = [...playing.slice(0, mostNames), ...(playing.length > mostNames ? ['…'] : [])].join(', ');
  const said = [
    planned > 0 && i18n.__('admin_push_groups_behind', { count: planned }),
    playing.length > 0 && i18n.__('admin_push_playing_behind', { count: playing.length, names }),
  ];
  return said.filter(Boolean).join(' ');
}

/** Says the same after a push or a correction, and how those groups get it. */
export function groupsLeft(locations: readonly OutdatedLocation[]): string {
  const behind = groupsBehind(locations);
  const { stays } = parted(allLacks(locations.map(({ groupsLack }) => groupsLack)), usualFields);
  return behind && `${behind} ${i18n.__(hasAny(stays) ? 'admin_push_groups_help_own' : 'admin_push_groups_help')}`;
}
