import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { autorun, when } from 'mobx';
import { describe, expect, test } from 'vitest';
import { globals } from '#core/globals.ts';
import { published } from '#model/published.ts';
import '#model/hooks.server.ts';
import { createEasyAccessToken } from '#model/places/code-login.ts';
import { TestGame } from '#model/play/engine/test-game.ts';
import { fileInfoAt } from '#model/play/file-info.ts';
import type { AnswerData, StepEntry } from '#model/play/progress.ts';
import { createTeam } from '#model/play/team-operations.ts';
import { handleEventTriggered, startEventStepTimerForTeam } from '#model/play/trigger-entry.ts';
import { uploadPhoto } from '#model/play/upload-directives.ts';
import { insertUpload } from '#model/play/upload-operations.ts';
import { AccessCodes, Answers, Groups, Teams } from '#model/registry.ts';
import { makeWorld } from '#model/testing/world.server.ts';
import type { Client } from '#platform/client/client.ts';
import { createNodeClient } from '#platform/client/client-node.ts';
import { Upload } from '#platform/client/upload.ts';
import { openEmbedded } from '#platform/server/store/driver-embedded.ts';
import { openPostgres } from '#platform/server/store/driver-postgres.ts';
import { temporaryFolder, testServer } from '#platform/server/testing.ts';
import { onPaper, type Plan, paperGame, planOf } from './support/paper-game.ts';
import { postgresProgram } from './support/postgres.ts';
import { freePort, startServer } from './support/server.ts';
import { freshDatabase } from './support/stores.ts';

const groupId = 'groupA';
const teamCount = 30;
const teams = Array.from({ length: teamCount }, (_, number) => ({
  number,
  name: `Team ${number}`,
  plan: planOf(number),
}));

/** A database with the game, before its first player comes. */
async function prepare({ DATA, DATABASE_URL }: { DATA: string; DATABASE_URL?: string }): Promise<void> {
  const driver = DATABASE_URL
    ? await openPostgres(DATABASE_URL)
    : await openEmbedded({ folder: join(DATA, 'database') });
  const server = await testServer({ driver });
  await makeWorld(server);
  const properties = [['points'], ['comforts'], ['shared', { propertyAppliesTo: 'game' }]] as const;
  const { group } = new TestGame(paperGame, { properties: properties.map(([id, more]) => [id, more]) });
  await server.transaction(async () => {
    await Teams.remove({ groupId });
    await Groups.update(groupId, draft => void Object.assign(draft, { game: group.game }));
    await AccessCodes.insert({ accessCode: 'PLAY', groupId, groupName: groupId });
    await AccessCodes.insert({ accessCode: 'HOST', groupId, groupName: groupId, isHost: true });
  });
  await server.close();
}

async function signIn(url: string, code: string): Promise<Client> {
  const client = createNodeClient({ url });
  const { stamped } = await client.call(createEasyAccessToken, code);
  await client.loginWithToken(stamped.token);
  return client;
}

/** The phones of one team, which all enter a trigger when one of them does. The first one answers. */
class Party {
  constructor(
    readonly phones: readonly [Client, ...Client[]],
    readonly teamId: string,
  ) {
    for (const phone of phones) phone.subscribe(published.Teams({ teamOrGroup: teamId }));
  }

  get team() {
    return this.phones[0].live(Teams).findOne(this.teamId);
  }

  value = (id: string) => this.team?.properties.find(({ _id }) => _id === id)?.value;

  standing(eventId: string): string | undefined {
    const entry = this.team?.eventSteps?.find(step => step.eventId === eventId);
    return entry && standingOf(entry);
  }

  enter = (eventId: string) =>
    Promise.all(this.phones.map(phone => phone.call(handleEventTriggered, groupId, this.teamId, eventId)));

  /** Answers as a phone does: an answer that has to wait is given again. */
  async answer(eventId: string, data: AnswerData): Promise<void> {
    for (;;) {
      const answered = await this.phones[0].call(handleEventTriggered, groupId, this.teamId, eventId, data);
      if (answered?.result.code !== globals.WAIT_FOR_RETRY_TIMEOUT) return;
      await sleep(200);
    }
  }

  async photograph(): Promise<string> {
    const [phone] = this.phones;
    const upload = new Upload(uploadPhoto, { groupId, teamId: this.teamId }, phone);
    const address = await upload.send(new File(['a view'], 'view.jpg', { type: 'image/jpeg' }));
    const file = fileInfoAt(address, 'user-generated/photos/');
    return (await phone.call(insertUpload, file, groupId, this.teamId))._id;
  }
}

const standingOf = ({ actionId, userAction, timer }: StepEntry) =>
  [actionId ?? 'done', userAction?.status, timer?.status].filter(Boolean).join(' ');

const visits = {
  async mill(party: Party, { mill }: Plan) {
    for (const answer of mill.answers) await party.answer('mill', { actionId: 'mill0', answer });
  },
  async well(party: Party, { well }: Plan) {
    for (const answer of well.answers) await party.answer('well', { actionId: 'well0', answer });
    if (well.answers.length) return;
    const comforts = Number(party.value('comforts'));
    const [phone] = party.phones;
    await phone.call(startEventStepTimerForTeam, party.teamId, 'well', null, Math.floor(Date.now() / 1000));
    await when(() => Number(party.value('comforts')) > comforts);
  },
  async view(party: Party) {
    await party.answer('view', { actionId: 'view0', photoId: await party.photograph() });
    await when(() => party.standing('view') !== 'view0 pending');
  },
  async quiz(party: Party, { quiz }: Plan) {
    for (const [i, answer] of quiz.answers.entries()) await party.answer('quiz', { actionId: `quiz${i}`, answer });
  },
};
const places = Object.keys(visits) as (keyof typeof visits)[];

/** Judges each answer that waits for the game leader, as soon as it shows. */
function judgeAll(host: Client, planOfTeam: (name: string) => Plan): () => Promise<unknown> {
  const seen = new Set<string>();
  const verdicts: Promise<unknown>[] = [];
  host.subscribe(published.OpenReviews({ groupId }));
  const stop = autorun(() => {
    for (const { _id, teamName, eventSteps = [], reviewSteps = [] } of host.live(Teams).find({ groupId })) {
      for (const { eventId, userAction, data, isReview = false } of [...eventSteps, ...reviewSteps]) {
        const place = `${_id} ${eventId}`;
        if (userAction?.status !== 'pending' || seen.has(place)) continue;
        seen.add(place);
        const verdict = isReview ? { approved: data?.answer === 'good' } : planOfTeam(teamName).view.verdict;
        const judged = { ...data, propertyAwardProperty: 'points', ...verdict };
        verdicts.push(host.call(handleEventTriggered, groupId, _id, eventId, judged, null, null, isReview));
      }
    }
  });
  return () => {
    stop();
    return Promise.all(verdicts);
  };
}

/** Both stores are prepared one after the other: while an embedded one begins, this thread leaves PostgreSQL without a word. */
let prepared = Promise.resolve();

describe.concurrent.each([
  { store: 'the embedded store', place: async () => ({ DATA: temporaryFolder() }) },
  { store: 'PostgreSQL', place: async () => ({ DATA: temporaryFolder(), DATABASE_URL: await freshDatabase() }) },
])('on $store', ({ store, place }) => {
  test.skipIf(store === 'PostgreSQL' && !postgresProgram)(
    'thirty teams play a whole game, through a crash of the server, to what a calculation on paper gives',
    async () => {
      const env = await place();
      prepared = prepared.then(() => prepare(env));
      await prepared;
      const port = await freePort();
      let server = await startServer({ port, data: env.DATA, env });
      const host = await signIn(server.url, 'HOST');
      const endJudging = judgeAll(host, name => teams.find(team => team.name === name)?.plan ?? planOf(0));

      const parties = await Promise.all(
        teams.map(async ({ number, name }) => {
          const first = await signIn(server.url, 'PLAY');
          const teamId = await first.call(createTeam, groupId, { teamName: name }, null, 'en', 0);
          return new Party(number % 3 ? [first] : [first, await signIn(server.url, 'PLAY')], teamId);
        }),
      );

      let visited = 0;
      const played = teams.map(async ({ number, plan }, i) => {
        const party = parties[i] as Party;
        await party.enter('gate');
        for (const turn of places.keys()) {
          const next = places[(number + turn) % places.length] as keyof typeof visits;
          await party.enter(next);
          await visits[next](party, plan);
          visited++;
        }
        if (plan.robs) {
          await party.enter('thief');
          await party.answer('thief', { actionId: 'thief0', teamId: parties[i + 1]?.teamId });
        }
        await when(() => party.standing('bomb') === 'done ENDED');
      });

      while (visited < (teamCount * places.length) / 2) await sleep(1);
      await server.kill();
      server = await startServer({ port, data: env.DATA, env });
      const phones = parties.flatMap(party => party.phones);
      // The phones come back by themselves, but not all at once.
      for (const client of [host, ...phones]) client.connection.reconnect();

      await Promise.all(played);
      await endJudging();
      await Promise.all(parties.map(party => party.enter('finish')));

      const records = host.subscribe(published.Answers({ groupId }));
      const game = phones[0]?.subscribe(published.Groups());
      await when(() => records.ready && !!game?.ready);
      const results = parties.map(party => ({
        points: party.value('points'),
        comforts: party.value('comforts'),
        answers: host.live(Answers).count({ teamId: party.teamId }),
        reviews: party.team?.reviewSteps?.map(({ userAction }) => userAction?.status) ?? [],
        steps: Object.fromEntries(party.team?.eventSteps?.map(entry => [entry.eventId, standingOf(entry)]) ?? []),
      }));
      expect(results).toEqual(teams.map(({ number, plan }) => onPaper(number, plan)));
      const shared = phones[0]
        ?.live(Groups)
        .findOne(groupId)
        ?.game.properties.find(({ _id }) => _id === 'shared');
      expect(shared?.value).toBe(teamCount);

      for (const client of [host, ...phones]) client.close();
      await server.stop();
    },
  );
});
