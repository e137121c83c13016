import { translatePrioritized } from '#core/languages.ts';
import type { Action, ActionSettings } from '../../content/actions.ts';
import type { Texts } from '../../content/texts.ts';
import type { TriggerCopy, TriggerSettings } from '../../content/triggers.ts';
import type { Group } from '../../places/groups.ts';
import type { AlertContent } from '../alerts.ts';
import type { Answer } from '../answers.ts';
import type { LiveLogItem } from '../live-log.ts';
import { placedFor } from '../placed-triggers.ts';
import type { AnswerData, Outcome, StepEntry, Verdict, Visit } from '../steps.ts';
import type { Team } from '../teams.ts';
import type { TriggerKey } from '../trigger-key.ts';
import type { Upload } from '../uploads.ts';
import { withId } from './find-record.ts';
import type { TeamChange } from './team-changes.ts';

/** The countdown with which a trigger starts, in milliseconds. */
export interface Timing {
  length: number;
  visible: boolean;
}

/** An assignment whose time runs, told apart from a later one at the same place. */
export interface TimedAssignment extends TriggerKey {
  isReview?: boolean;
  actionId: string;
  timeoutStart: number;
}

/** A trigger that is fired for all teams at once: each has a turn of its own, one shortly after the other. */
export interface FiredForAll {
  firing: string;
  /** How many countdowns have begun since the trigger was fired for all, one after the other. */
  countdowns: number;
}

/** How a trigger is fired. Players come to its place, or fire it by hand; without either it was anybody else. */
export interface Firing {
  timing?: Timing;
  visit?: Visit;
  /** How players fired it: by its button in the list of triggers, or by a code or the button on the map. */
  byHand?: 'in the list' | 'elsewhere';
  forAll?: FiredForAll;
}

/** What can happen to a team, now or at an appointed time. Plain data: a job keeps it. */
export type Happening =
  | (TriggerKey & Firing & { what: 'trigger fires' })
  | { what: 'timer ends'; eventId: string; forAll?: FiredForAll }
  | (TriggerKey & { what: 'team answers'; isReview?: boolean; data: AnswerData })
  | (TriggerKey & { what: 'leader judges'; isReview?: boolean; data: Verdict })
  | (TimedAssignment & { what: 'time is up' })
  | (TimedAssignment & { what: 'chain moves on' });

/** What happens to a team later. A job that waits under the same name gives way. */
export interface Appointment {
  job: string;
  at: number;
  teamId: string;
  happening: Happening;
}

/** One team by its id, or all of the group. */
export type Receiver = string | 'every team';

/** What the server has to do besides storing the changed group and teams. */
export type Effect =
  | { do: 'keep answer'; answer: Omit<Answer, '_id'> }
  /** Says of an answer that was kept already whether it was right. */
  | { do: 'judge answer'; answer: Omit<Answer, '_id'> }
  | { do: 'log step'; item: Omit<LiveLogItem, '_id'> }
  | { do: 'alert'; to: Receiver; content: AlertContent; delay?: number }
  | { do: 'send message'; to: Receiver; settings: ActionSettings }
  | ({ do: 'schedule' } & Appointment)
  | { do: 'cancel'; job: string }
  /** Changes all other teams of the group: the turn holds one or two, which it changes itself. */
  | { do: 'change other teams'; change: TeamChange }
  | { do: 'call webhook'; url: string }
  | { do: 'mail scores'; teamId: string; language: string; address: string }
  /** A line in the server's log. */
  | { do: 'note'; message: string; details: Record<string, unknown> };

/** One thing that happens in a game, and all that follows from it at once. Group and teams are changed in place. */
export interface Turn {
  readonly group: Group;
  /** The actions in the group's copy of the game. They never change. */
  readonly actions: readonly Action[];
  /** The team to which it happens, and the one that it chose. */
  readonly teams: Readonly<Record<string, Team>>;
  /** The file that the team sent. */
  readonly upload?: Upload;
  readonly effects: Effect[];
  readonly now: number;
  readonly randomText: (length: number) => string;
  /** The walks that go on right now, by team and trigger. */
  readonly underWay: Set<string>;
  /** Triggers that were fired from within their own walk: each fires once more when that is over, and only once. */
  readonly again: Map<string, TriggerKey | 'has fired'>;
  /** Messages that the turn has opened and behind which nothing follows, by name: they outlast the end of the game. */
  readonly lastWords: Set<string>;
  /** Walks that led back to where they began, by team and trigger. */
  readonly circling: Set<string>;
  /** What the live log says was fired in vain, by team and trigger. */
  readonly passedOver: Set<string>;
  /** How many steps each team has taken. */
  readonly taken: Map<string, number>;
  /** Fires a trigger for a team: its chain runs before this gives back. */
  fire(team: Team, trigger: TriggerKey, timing?: Timing): Outcome | undefined;
  changeEveryTeam(change: TeamChange): void;
  /** The trigger that is fired for all teams, if one is. */
  readonly forAll?: FiredForAll & Pick<TriggerKey, 'eventId'>;
  /** Whether every team is to hear of this action now: what is fired for all tells them once, not once for each. */
  speaksToAll(action: Action): boolean;
}

export type Input = { answer: AnswerData } | { verdict: Verdict };

/** One action of a chain, carried out for a team. */
export interface Step {
  readonly turn: Turn;
  readonly team: Team;
  readonly entry: StepEntry;
  readonly action: Action;
  readonly settings: ActionSettings;
  /** The action with its neighbours that make the same change: one step for all. */
  readonly batch: readonly Action[];
  readonly quizMode: boolean;
  /** The team has been told that this step fails, and stays where it is: another failure says nothing. */
  readonly isTriedAgain: boolean;
  /** The file that the team sent for the action before. */
  readonly sent?: Upload;
}

export const outcome = (more: Partial<Outcome> = {}): Outcome => ({
  success: false,
  type: 'info',
  code: 0,
  message: '',
  display: false,
  ...more,
});

/** The outcome of a step that passes, with a line for the live log alone unless more is said. */
export const passes = (message = '', more: Partial<Outcome> = {}): Outcome =>
  outcome({ success: true, message, ...more });

/** Tells the team the outcome of a step, if it is meant to read it. */
export function tell(
  { effects }: Turn,
  team: Team,
  { success, type, code, message, display }: Outcome,
  more: AlertContent = {},
): void {
  if (!display) return;
  effects.push({ do: 'alert', to: team._id, content: { success, type, code, message, display, ...more } });
}

export const inSeconds = (milliseconds: number): number => Math.floor(milliseconds / 1000);

/** A text as the team reads it: in its language, else in any that has one. */
export const textFor = ({ teamLanguage = '' }: Pick<Team, 'teamLanguage'>, texts: Texts | undefined): string =>
  texts?.[teamLanguage] || translatePrioritized(texts);

/** The settings of a trigger as they are for the team now, also of one that players placed. */
export function settingsFor(turn: Turn, team: Team, { eventId, placementId }: TriggerKey): TriggerSettings | undefined {
  const placed = placementId && turn.group.events?.find(trigger => trigger.placementId === placementId);
  return placed ? placedFor(team, placed) : triggerFor(turn, team, eventId)?.genericProperties;
}

export const triggerFor = ({ group }: Turn, { events }: Team, id: string): TriggerCopy | undefined =>
  withId(events, id) ?? withId(group.game.events, id);
