import { produce } from 'immer';
import type { ActionKind, ActionSettings } from '../../content/actions.ts';
import { action, property, trigger } from '../../content/sample-game.ts';
import type { TriggerKind, TriggerSettings } from '../../content/triggers.ts';
import { gameOfGroup, gameOfTeam } from '../../places/copy-model.ts';
import type { Group } from '../../places/groups.ts';
import type { AnswerData, Asking, Outcome, StepEntry, Verdict } from '../progress.ts';
import type { Team } from '../teams.ts';
import { findEntry, readTriggerKey } from '../trigger-key.ts';
import type { Upload } from '../uploads.ts';
import { namedBy, play } from './play.ts';
import { changeStored } from './team-changes.ts';
import { startLimit } from './time-limits.ts';
import type { Effect, Happening } from './turn.ts';

type Link = [kind: ActionKind, settings?: ActionSettings, target?: string];

export interface Chain {
  kind?: TriggerKind;
  settings?: TriggerSettings;
  /** The trigger's actions, named after it and their place: "door0", "door1". A target is a trigger, or a property. */
  actions?: Link[];
}

const start = Date.UTC(2027, 4, 1, 12);

/** A game in memory: it plays what is asked, keeps the appointed jobs and carries out what the engine lists. */
export class TestGame {
  group: Group;
  readonly teams: Record<string, Team>;
  readonly uploads: Upload[] = [];
  readonly effects: Effect[] = [];
  readonly jobs = new Map<string, Extract<Effect, { do: 'schedule' }>>();
  now = start;

  constructor(
    chains: Record<string, Chain>,
    more: { properties?: Parameters<typeof property>[]; teams?: string[] } = {},
  ) {
    const properties = more.properties ?? [['points'], ['shared', { propertyAppliesTo: 'game' }]];
    const game = {
      _id: 'place',
      gameTypeId: 'game',
      gameName: {},
      gameLanguages: ['en'],
      gameTypeVersion: 1,
      genericProperties: {},
      properties: properties.map(given => property(...given)),
      events: Object.entries(chains).map(([id, { kind = 'latlng', settings }]) => trigger(id, kind, settings)),
      actions: Object.entries(chains).flatMap(([id, { actions = [] }]) =>
        actions.map(([kind, settings, target], i) =>
          action(`${id}${i}`, [id, i, actions[i + 1] ? `${id}${i + 1}` : null], kind, settings, {
            targetEventId: target,
            property: target,
          }),
        ),
      ),
      user: 'author',
      created: start,
      lastUpdated: start,
    };
    this.group = {
      _id: 'group',
      groupName: 'Outing',
      groupGameDate: 0,
      groupLanguages: ['en'],
      game: gameOfGroup(game),
      groupAccessCode: '',
      groupGameCode: '',
      created: start,
      lastUpdated: start,
    };
    const team = (_id: string): Team => ({
      _id,
      groupId: 'group',
      teamName: _id.toUpperCase(),
      teamLanguage: 'en',
      created: start,
      lastUpdated: start,
      ...gameOfTeam(this.group),
    });
    this.teams = Object.fromEntries((more.teams ?? ['a', 'b']).map(id => [id, team(id)]));
  }

  /** Plays one happening of a team. */
  play(happening: Happening, teamId = 'a'): Outcome | undefined {
    const data: AnswerData = 'data' in happening ? happening.data : {};
    const named = namedBy(data);
    const situation = {
      group: this.group,
      team: this.team(teamId),
      chosen: named.teamId && named.teamId !== teamId ? this.teams[named.teamId] : undefined,
      upload: this.uploads.find(({ _id }) => _id === named.uploadId),
      isAlone: Object.keys(this.teams).length === 1,
    };
    const played = play(situation, happening, { now: this.now, randomText: length => 'x'.repeat(length) });
    this.group = played.group;
    for (const team of [played.team, played.chosen]) if (team) this.teams[team._id] = team;
    for (const effect of played.effects) this.#follow(effect, [teamId, situation.chosen?._id]);
    return played.outcome;
  }

  #follow(effect: Effect, changed: (string | undefined)[]): void {
    this.effects.push(effect);
    if (effect.do === 'schedule') this.jobs.set(effect.job, effect);
    if (effect.do === 'cancel') this.jobs.delete(effect.job);
    if (effect.do !== 'change other teams') return;
    for (const team of Object.values(this.teams)) {
      if (changed.includes(team._id)) continue;
      this.teams[team._id] = produce(team, draft => {
        for (const further of changeStored(draft, effect.change)) this.#follow(further, []);
      });
    }
  }

  /** A photo or video that a team sent. */
  upload(_id: string, groupId = 'group'): void {
    const fileInfo = { url: `https://files.example/${_id}` };
    this.uploads.push({ _id, fileInfo, groupId, teamId: 'a', created: start, lastUpdated: start });
  }

  fire = (key: string, teamId?: string, timing?: { length: number; visible: boolean }) =>
    this.play({ what: 'trigger fires', ...readTriggerKey(key), timing }, teamId);

  answer = (key: string, data: string | AnswerData, teamId?: string) =>
    this.play(
      { what: 'team answers', ...readTriggerKey(key), data: typeof data === 'string' ? { answer: data } : data },
      teamId,
    );

  /** A game leader's verdict on an answer. */
  judge = (key: string, data: Verdict, isReview = false) =>
    this.play({ what: 'leader judges', ...readTriggerKey(key), isReview, data });

  /** The game mails its scores at the end, and each team has an address. */
  mailsScores(): void {
    const { game } = this.group;
    this.group = { ...this.group, game: { ...game, genericProperties: { gameTypeSendEndEmail: true } } };
    for (const [id, team] of Object.entries(this.teams)) {
      this.teams[id] = { ...team, fields: { email: `${id}@team.example` } };
    }
  }

  /** The team's main device opens an assignment for the first time. */
  openAssignment(key: string, toldSeconds: number, opened?: Asking): void {
    this.teams.a = produce(this.team(), team => {
      const appointment = startLimit(team, readTriggerKey(key), toldSeconds, this.now, opened);
      if (appointment) this.#follow({ do: 'schedule', ...appointment }, []);
    });
  }

  /** Lets the time pass, with the jobs that are due in it. */
  wait(seconds: number): void {
    const end = this.now + seconds * 1000;
    for (;;) {
      const [next] = [...this.jobs.values()].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at);
      if (!next) break;
      this.now = Math.max(this.now, next.at);
      this.jobs.delete(next.job);
      this.play(next.happening, next.teamId);
    }
    this.now = end;
  }

  team(id = 'a'): Team {
    const team = this.teams[id];
    if (!team) throw new Error(`The game has no team ${id}.`);
    return team;
  }

  entry = (key: string, teamId?: string): StepEntry | undefined =>
    findEntry(this.team(teamId).eventSteps, readTriggerKey(key));

  /** What the team owes at a trigger, or where it stands: "done", "not begun" or the action. */
  standing(key: string, teamId?: string): string {
    const entry = this.entry(key, teamId);
    if (!entry) return 'not begun';
    return entry.actionId ? `${entry.actionId}${entry.userAction ? ` ${entry.userAction.status}` : ''}` : 'done';
  }

  value = (id: string, teamId?: string) =>
    [...this.team(teamId).properties, ...this.group.game.properties].find(({ _id }) => _id === id)?.value;

  /** What a team was told. */
  told = (teamId = 'a'): string[] =>
    this.effects.flatMap(effect =>
      effect.do === 'alert' && (effect.to === teamId || effect.to === 'every team')
        ? (effect.content.message ?? '')
        : [],
    );

  is = <Kind extends Effect['do']>(kind: Kind) =>
    this.effects.filter((effect): effect is Extract<Effect, { do: Kind }> => effect.do === kind);
}
