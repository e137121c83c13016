import { refused, type Told, told } from '#core/i18n/refusals.ts';
import { translatePrioritized } from '#core/languages.ts';
import { Failure } from '#platform/shared/failures.ts';
import { rulesOf } from './action-kinds.ts';
import type { Action, ActionSettings, AwardRange, Option } from './actions.ts';
import type { Trigger } from './triggers.ts';

/** An action that an author wants to store. */
export interface Wanted extends Pick<Action, 'actionType' | 'genericProperties' | 'targetEventId'> {
  /** The trigger that the action works on, for the texts of refusals. */
  target?: Pick<Trigger, 'eventName'>;
  /** The action as it is stored, where it is changed. */
  stored?: Action;
}

/** Says why the action can't stand beside the trigger's other ones. */
type Limit = (wanted: Wanted, others: readonly Action[]) => Told | false | undefined;

export const longestTimeoutSeconds = 4 * 60 * 60;

/** The reasons given to callers without a screen; by default the texts. */
interface RangeReasons {
  order?: string;
  step?: (step: number) => string;
}

function awardFault({ min, max, step }: Partial<AwardRange>, reasons: RangeReasons = {}): Told | undefined {
  if (!(Number(min) < Number(max))) {
    return told('admin_gametype_actions_error_propertyrange_minmax', {}, reasons.order);
  }
  const isStepped = [min, max].every(bound => Number(bound) % Number(step) === 0);
  const by = Number(step);
  return isStepped
    ? undefined
    : told('admin_gametype_actions_error_propertyrange_step', { step: by }, reasons.step?.(by));
}

const award: Limit = ({ genericProperties: { manualCheck, manualCheckMode, ...settings } }) => {
  if (!manualCheck || manualCheckMode !== 'propertyAward') return false;
  const { propertyAwardProperty, propertyAwardRange } = settings;
  if (!propertyAwardProperty || !propertyAwardRange) {
    return told('admin_gametype_actions_error_propertyawarderror');
  }
  return awardFault(propertyAwardRange);
};

const overlay: Limit = ({ actionType, genericProperties: { visible, image } }) =>
  actionType === 'changemapoverlay' && visible && !image && told('admin_gametype_actions_error_mapoverlay_noimage');

const compass: Limit = ({ actionType, targetEventId }) =>
  actionType === 'changelatlngcompass' &&
  !targetEventId &&
  told('admin_gametype_actions_error_latlngcompass_nolocation');

const oneSticky: Limit = ({ genericProperties: { sticky } }, others) =>
  sticky &&
  others.some(({ genericProperties }) => genericProperties.sticky) &&
  told('admin_gametype_actions_error_one_sticky');

const isGroupWide = ({ actionType, genericProperties }: Wanted): boolean =>
  !!rulesOf(actionType).groupWideLimit && genericProperties.appliesTo === 'group';

const groupWide: Limit = (wanted, others) => {
  const limit = rulesOf(wanted.actionType).groupWideLimit;
  // One that is among them may stay: the limit of the kinds that joined later can be higher.
  if (!limit || !isGroupWide(wanted) || (wanted.stored && isGroupWide(wanted.stored))) return false;
  const standing = others.filter(isGroupWide);
  return (
    standing.length >= limit &&
    told(
      'admin_changelatlng_too_many',
      { most: limit },
      `Error - You cannot make more than 2 GPS locations (in)visible / (in)active for 'All Users' under the same Trigger.`,
    )
  );
};

const delay: Limit = ({ actionType, genericProperties: { timeout }, targetEventId, target }, others) => {
  if (!rulesOf(actionType).delayed || !timeout || timeout <= 0) return false;
  if (timeout > longestTimeoutSeconds) {
    const max = longestTimeoutSeconds;
    return told('admin_change_active_timeout_max', { max }, 'Error - Timeout too long for trigger (max 4 hours).');
  }
  const isTaken = others.some(
    other =>
      rulesOf(other.actionType).delayed &&
      other.targetEventId === targetEventId &&
      other.genericProperties.timeout !== undefined,
  );
  const name = translatePrioritized(target?.eventName);
  return (
    isTaken &&
    told(
      'admin_change_active_timeout_twice',
      { name },
      `Error - You cannot make the same location (in)active with a timeout\n${' '.repeat(10)}more than once under the same trigger (${name})`,
    )
  );
};

const limits = {
  added: [award, overlay, compass, oneSticky, groupWide, delay],
  changed: [award, oneSticky, groupWide],
};

/** Refuses an action that breaks a limit, alone or together with the other ones of its trigger. */
export function checkLimits(when: keyof typeof limits, wanted: Wanted, others: readonly Action[]): void {
  for (const limit of limits[when]) {
    const reason = limit(wanted, others);
    if (reason) throw refused(302, reason);
  }
}

/** Copies at a Location or in a group are refused for their award range alone, in words of their own. */
export function checkCopiedAward({ propertyAwardRange }: ActionSettings): void {
  const reason =
    propertyAwardRange &&
    awardFault(propertyAwardRange, {
      order: 'Foutmelding - Min waarde is groter dan of gelijk aan max waarde.',
      step: step => `Foutmelding - Min & Max moeten een veelvoud van ${step} (stappen) zijn`,
    });
  if (reason) throw refused(302, reason);
}

const isComplete = ({ targetEventId, key }: Option) => Boolean(targetEventId && key && Object.keys(key).length);

/** A choice needs two options that can be picked and lead somewhere. */
export function checkOptions({ options }: ActionSettings): void {
  if (options && options.filter(isComplete).length < 2) {
    throw new Failure(
      403,
      'Unauthorized action - You must add at least 2 valid options (with Blank Event & Key) for choicepicker',
    );
  }
}
