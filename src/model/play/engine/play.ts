import { produce } from 'immer';
import type { Group } from '../../places/groups.ts';
import type { AnswerData, Outcome } from '../steps.ts';
import type { Team } from '../teams.ts';
import { findEntry, readTriggerKey } from '../trigger-key.ts';
import type { Upload } from '../uploads.ts';
import { endLimit, passExpired } from './expiry.ts';
import { answer, fire, judge } from './firing.ts';
import { changePlaced, changeTeam } from './team-changes.ts';
import { endTimer } from './trigger-timers.ts';
import type { Effect, Happening, Turn } from './turn.ts';

/** All that a happening touches at once, loaded before it: the team, another that it chose, a file that it sent. */
export interface Situation {
  group: Group;
  team: Team;
  chosen?: Team;
  upload?: Upload;
}

/** What an answer names, and the situation therefore needs. */
export const namedBy = ({ teamId, photoId, videoId }: AnswerData) => ({ teamId, uploadId: videoId ?? photoId });

export interface Moment {
  /** Milliseconds since the epoch. */
  now: number;
  randomText(length: number): string;
}

export interface Played extends Pick<Situation, 'group' | 'team' | 'chosen'> {
  effects: Effect[];
  /** What came of the last step; nothing when there was none. */
  outcome?: Outcome;
}

/** Far more than teams whose turns come shortly after each other can mix up. */
const mostTold = 50;

/**
 * Plays one happening with all that follows from it at once. Gives the new state and what is to do besides.
 *
 * `firing.ts` tells what it means for a trigger, `walk.ts` goes along the trigger's chain, `action-effects.ts` names what
 * each kind of action does, and `turn.ts` has what they share.
 */
export function play({ upload, ...situation }: Situation, happening: Happening, moment: Moment): Played {
  const before: Played = { ...situation, effects: [] };
  const forAll = 'forAll' in happening && happening.forAll && { ...happening.forAll, eventId: happening.eventId };
  return produce(before, state => {
    const { group, team, chosen, effects } = state;
    const turn: Turn = {
      ...moment,
      group,
      actions: situation.group.game.actions,
      teams: { ...(chosen && { [chosen._id]: chosen }), [team._id]: team },
      upload,
      effects,
      underWay: new Set(),
      again: new Map(),
      lastWords: new Set(),
      circling: new Set(),
      passedOver: new Set(),
      taken: new Map(),
      fire: (team, key, timing) => fire(turn, team, key, { timing }),
      changeEveryTeam(change) {
        changePlaced(group.events, change);
        for (const one of Object.values(turn.teams)) effects.push(...changeTeam(one, change));
        effects.push({ do: 'change other teams', change });
      },
      forAll: forAll || undefined,
      speaksToAll({ _id }) {
        if (!forAll) return true;
        const name = [forAll.firing, forAll.countdowns, forAll.eventId, _id].join(' ');
        if (situation.group.toldToAll?.includes(name)) return false;
        const others = (group.toldToAll ?? []).filter(other => other !== name);
        group.toldToAll = [...others, name].slice(-mostTold);
        return true;
      },
    };
    const outcome = outcomeOf(turn, team, happening);
    state.effects = effects.filter(effect => !opensNothing(turn, effect));
    const isOpened = state.effects.some(
      effect =>
        effect.do === 'alert' &&
        effect.to === team._id &&
        effect.content.link === 'open-inbox' &&
        effect.content.openDirect,
    );
    if (outcome) state.outcome = isOpened ? { ...outcome, openDirect: true } : outcome;
  });
}

/** What a notice would open has gone again: the game has ended since, for example. */
function opensNothing({ teams }: Turn, effect: Effect): boolean {
  if (effect.do !== 'alert' || effect.content.link !== 'open-inbox') return false;
  const entry = findEntry(teams[effect.to]?.eventSteps, readTriggerKey(effect.content.linkId ?? ''));
  return !entry?.userAction;
}

function outcomeOf(turn: Turn, team: Team, happening: Happening): Outcome | undefined {
  switch (happening.what) {
    case 'trigger fires':
      return fire(turn, team, happening, happening);
    case 'timer ends':
      return endTimer(turn, team, happening.eventId) && fire(turn, team, happening);
    case 'team answers':
      return answer(turn, team, happening, happening.data);
    case 'leader judges':
      return judge(turn, team, happening, happening.data);
    case 'time is up':
      return endLimit(turn, team, happening);
    case 'chain moves on':
      return passExpired(turn, team, happening);
  }
}
