/*
 * Makes, saves, shares and reads game types as different users, and checks the settings of the
 * mail that ends a game. The calls go through the same operations that authors use, and the
 * results are read either as another user or straight from the store. Server and world are made
 * once, so changes to typeA, typeB and the settings last from test to test, and the order of the
 * tests matters. Only the sharing tests begin with a reset, which empties the list of users who
 * share typeA.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest';
import type { Server } from '#platform/server/server.ts';
import { callAs, callNamedAs, readAs, testServer } from '#platform/server/testing.ts';
import '../all.server.ts';
import { createTheme } from '../office/theme-operations.ts';
import { addGame } from '../places/location-operations.ts';
import {
  BillingTags,
  Games,
  GameTypeEventActions,
  GameTypeEvents,
  GameTypeProperties,
  GameTypes,
  Settings,
  Themes,
} from '../registry.ts';
import { makeWorld } from '../testing/world.server.ts';
import { getFromInfo, updateGameTypeEmailDetails } from './end-of-game-email.ts';
import { addGameType, removeGameType, updateGameType } from './game-type-operations.ts';
import { addGameTypeProperty } from './property-operations.ts';

let server: Server;
beforeAll(async () => {
  // The system's own sender address. The tests of the mail expect it for customers without senders
  // of their own, and its refusal for those who have some.
  server = await testServer({
    settings: {
      private: { POSTMARK_SETTINGS: { default: { POSTMARK_MAIL_FROM_EMAILS: ['tours@operator.example'] } } },
    },
  });
  await makeWorld(server);
});
afterAll(() => server.close());

const read = (id: string) => server.run(() => GameTypes.findOne(id));
/**
 * The last parameter overrides the defaults, so a test can bring its own general settings or
 * fields that its user may not set.
 */
const add = (userId: string, en: string, more: Partial<Parameters<typeof addGameType>[0]> = {}) =>
  callAs(server, userId, addGameType, { gameTypeName: { en }, genericProperties: {}, ...more });
/**
 * Matches a refusal by a part of its reason, whatever else the error carries.
 */
const reason = (text: string) => expect.objectContaining({ reason: expect.stringContaining(text) });

test('a name is short and belongs to one game of the customer', async () => {
  // Has exactly 20 characters, so it is accepted, and with one more it is refused.
  const twenty = 'Twenty characters ok';
  const id = await add('adminA', twenty);
  await expect(add('adminA', `${twenty}!`)).rejects.toEqual(reason('longer than 20 characters'));
  await expect(add('colleagueA', twenty)).rejects.toEqual(reason('An application with the same name already exists'));
  // The name is taken only within acme; bolt may use it too.
  await add('adminB', twenty);
  // The staff see the games of both customers.
  await add('root', twenty);
  await callAs(server, 'root', updateGameType, id, { gameTypePushToAll: false });
  // Sends the name that the game has already. The search for the same name has to leave out the
  // game itself, or no form could be saved twice.
  await callAs(server, 'adminA', updateGameType, id, { gameTypeName: { en: twenty }, gameTypePushToAll: true });
  await expect(callAs(server, 'adminA', updateGameType, id, { gameTypeName: { en: 'Tour A' } })).rejects.toEqual(
    reason('Another application with the same name already exists'),
  );
  // Two saves were accepted after the making, which gives 3. The refused one has neither raised
  // the version nor changed a field.
  expect(await read(id)).toMatchObject({ user: 'adminA', version: 3, gameTypePushToAll: true });
});

test('a save that waited while somebody else saved changes only what its author changed', async () => {
  // Builds the whole form from a list of languages: "en nl" gives the texts "Pond en" and "Pond
  // nl" and the same two languages in the settings.
  const values = (languages: string, theme: string, isOn = false) => {
    const texts = Object.fromEntries(languages.split(' ').map(language => [language, `Pond ${language}`]));
    const settings = { gameTypeLanguages: languages.split(' '), gameTypeTheme: theme, gameTypeSendEndEmail: isOn };
    return { gameTypeName: texts, gameTypeDescription: texts, genericProperties: settings };
  };
  // The state that both authors have opened. The game is made without the settings, like an older
  // one that lacks them.
  const before = values('en nl', '');
  const id = await callAs(server, 'adminA', addGameType, { ...before, genericProperties: {} });
  // A value that the form shows where an older game has none is stored with its first save.
  await callAs(server, 'adminA', updateGameType, id, { ...before, before });
  expect((await read(id))?.genericProperties.gameTypeLanguages).toEqual(['en', 'nl']);
  // The first author adds cn and chooses a theme. The second, who still has the old state, takes
  // nl away and adds fr, with the theme left empty as it was. Together that gives en, fr and cn
  // with themeA: the second save removes only what its author removed, and an unchanged empty
  // theme doesn't wipe the chosen one.
  await callAs(server, 'adminA', updateGameType, id, { ...values('en nl cn', 'themeA'), before });
  await callAs(server, 'adminA', updateGameType, id, { ...values('en fr', ''), before });
  // A state before that can't be read in part is no reason to refuse a save.
  await callNamedAs(server, 'adminA', 'updateGameType', id, { gameTypePushToAll: true, before: { gameTypeName: 5 } });
  const { gameTypeName, gameTypeDescription, genericProperties } = values('en fr cn', 'themeA');
  expect(await read(id)).toMatchObject({ gameTypeName, gameTypeDescription, genericProperties });
  // The comparison above would let additional languages pass, so the count shows that nl is really
  // gone.
  expect(Object.keys((await read(id))?.gameTypeName ?? {})).toHaveLength(3);
});

/**
 * Puts texts by language into the field where the element in question keeps them.
 */
type Write = (texts: Record<string, string>) => object;
/**
 * The last column holds further arguments of the operation. Only actions have one, their type, and
 * it also tells the test that their texts lie within the general settings.
 */
const elements: [
  operation: string,
  stored: () => Promise<{ _id: string } | undefined>,
  write: Write,
  kind: string[],
][] = [
  ['updateGameTypeEvent', () => GameTypeEvents.findOne('triggerA'), eventName => ({ eventName }), []],
  ['updateGameTypeProperty', () => GameTypeProperties.findOne('scoreA'), propertyName => ({ propertyName }), []],
  [
    'updateGameTypeEventAction',
    () => GameTypeEventActions.findOne('questionA'),
    question => ({ question }),
    ['askopenquestion'],
  ],
];
test.each(elements)('%s keeps what another author has written meanwhile', async (name, read, write, kind) => {
  const _id = (await server.run(read))?._id;
  const sent = (texts: Record<string, string>) => (kind.length ? { genericProperties: write(texts) } : write(texts));
  // Both saves claim that the text was empty before, and neither mentions the language of the
  // other. Written over as a whole, the field would end with cn alone.
  for (const text of ['nl', 'cn']) {
    const change = { ...sent({ [text]: text }), before: write({}) };
    await callNamedAs(server, 'adminA', name, _id, change, ...kind);
  }
  expect(await server.run(read)).toMatchObject(sent({ nl: 'nl', cn: 'cn' }));
});

test('a typed billing tag is made once, and the staff give it to the owner of the game', async () => {
  // The author types a name, but the game stores the id of the tag that is made for it.
  const id = await add('adminA', 'Billed', { genericProperties: { gameTypeBillingTag: 'Schools' } });
  const tagOf = async () => (await read(id))?.genericProperties.gameTypeBillingTag ?? '';
  const tag = (name: string) => server.run(() => BillingTags.find({ name }));
  expect(await tag('Schools')).toMatchObject([{ _id: await tagOf(), _groupId: ['acme', 'TrovelRoot'] }]);
  // What the form sends back later is the id. It must be recognised as such, or each save would
  // make another tag.
  await callAs(server, 'adminA', updateGameType, id, { genericProperties: { gameTypeBillingTag: await tagOf() } });
  expect(await tag('Schools')).toHaveLength(1);
  // Root makes this tag, yet it has to lie in the partition of acme, because the game belongs
  // there and its authors must be able to read it.
  await callAs(server, 'root', updateGameType, id, { genericProperties: { gameTypeBillingTag: 'Teams' } });
  expect(await tag('Teams')).toMatchObject([{ _id: await tagOf(), _groupId: ['acme', 'TrovelRoot'] }]);
});

test('authors receive the games of their customer, the staff those of the one that they choose, others none', async () => {
  // Returns the ids from the collection that has the name of the subscription, and an empty list
  // where nothing has arrived. A reader without rights thus gets nothing rather than an error.
  const seen = async (userId: string | null, name: string, ...args: unknown[]) =>
    ((await readAs(server, userId, name, ...args))[name] ?? []).map(({ _id }) => _id);
  expect(await seen('colleagueA', 'GameTypes', 'acme')).toContain('typeA');
  // Naming another customer gives an author nothing, while for the staff the name chooses whose
  // games they get.
  expect(await seen('colleagueA', 'GameTypes', 'bolt')).toEqual([]);
  expect(await seen('root', 'GameTypes', 'bolt')).toContain('typeB');
  expect(await seen('root', 'GameTypes', 'bolt')).not.toContain('typeA');
  expect(await seen('adminA', 'GameTypeEventActions', 'typeA', 'acme')).toEqual(['questionA']);
  // All of them ask just as adminA did above, so the difference lies in the reader alone; null is
  // somebody who isn't signed in.
  for (const other of [null, 'playerA', 'leaderA', 'adminB']) {
    expect(await seen(other, 'GameTypeEventActions', 'typeA', 'acme')).toEqual([]);
  }
});

test('the list of game types has short fields; whoever opens one gets the rest of it with its triggers', async () => {
  const gameTypeDescription = { en: 'long' };
  await server.run(() => GameTypes.update('typeA', type => void Object.assign(type, { gameTypeDescription })));
  const [listed] = (await readAs(server, 'adminA', 'GameTypes', 'acme')).GameTypes ?? [];
  expect(listed).toMatchObject({ gameTypeName: expect.anything(), user: 'adminA' });
  expect(listed).not.toHaveProperty('gameTypeDescription');
  // The subscription to the triggers brings the game type along with its long fields, which the
  // list leaves out.
  const opened = await readAs(server, 'adminA', 'GameTypeEvents', 'typeA', 'acme');
  expect(opened).toMatchObject({ GameTypes: [{ _id: 'typeA', gameTypeDescription, version: expect.any(Number) }] });
  // A Location that comes without a description has that of its game type.
  const _id = await callAs(server, 'adminA', addGame, { gameTypeId: 'typeA', gameName: { en: 'Harbour' } });
  expect(await server.run(() => Games.findOne(_id))).toMatchObject({ gameDescription: gameTypeDescription });
});

describe('sharing', () => {
  // Sends the theme with each call, since the look of a game is shared together with it. Tests
  // that need another look pass it as the second argument.
  const share = (gameTypePublicUsers: string[] | undefined, gameTypeTheme = 'themeA') =>
    callAs(server, 'root', updateGameType, 'typeA', { gameTypePublicUsers, genericProperties: { gameTypeTheme } });
  // Looks at typeA from the side of bolt: the game and its properties as adminB receives them, the
  // theme by the partitions that are stored with it.
  const partitions = async () => {
    const { GameTypes: types = [], ...elements } = {
      ...(await readAs(server, 'adminB', 'GameTypes', 'bolt')),
      ...(await readAs(server, 'adminB', 'GameTypeProperties', 'typeA', 'bolt')),
    };
    const theme = await server.run(() => Themes.findOne('themeA'));
    return {
      game: types.some(({ _id }) => _id === 'typeA'),
      properties: elements.GameTypeProperties?.length ?? 0,
      theme: theme?._groupId?.includes('bolt') ?? false,
    };
  };
  const all = { game: true, properties: 1, theme: true };
  const none = { game: false, properties: 0, theme: false };
  beforeEach(() => share([]));

  test('gives the game, its parts and its look, and takes them back', async () => {
    // The second user is of acme, which has the game anyway. When only that one remains on the
    // list below, bolt must lose everything.
    await share(['adminB', 'colleagueA']);
    expect(await partitions()).toEqual(all);
    await share(['colleagueA']);
    expect(await partitions()).toEqual(none);
  });

  test('new parts are shared at once', async () => {
    await share(['adminB']);
    const name = { propertyType: 'number', propertyAppliesTo: 'player', propertyName: { en: 'Late' } } as const;
    await callAs(server, 'adminA', addGameTypeProperty, { ...name, gameTypeId: 'typeA' });
    // The property that typeA had before, and the new one, which has arrived without another save
    // of the list.
    expect((await partitions()).properties).toBe(2);
  });

  test('takes nothing from the owner, nor from a customer of whom somebody still has the game', async () => {
    // Two of these three are of bolt. After the next save one of the two is left, and that is
    // enough for bolt to keep the game.
    await share(['adminB', 'colleagueB', 'colleagueA']);
    await share(['colleagueB']);
    expect(await partitions()).toMatchObject({ game: true, theme: true });
    // Bolt stands here once, although two of its users had the game.
    expect(await read('typeA')).toMatchObject({ _groupId: ['acme', 'TrovelRoot', 'bolt'] });
    // No list works like an empty one: it takes the game back from bolt and is stored as an empty
    // list, while acme and the staff stay.
    await share(undefined);
    expect(await partitions()).toEqual(none);
    expect(await read('typeA')).toMatchObject({ _groupId: ['acme', 'TrovelRoot'], gameTypePublicUsers: [] });
  });

  test('ends as the list says when two of the staff save at the same moment', async () => {
    await Promise.all([share(['adminB']), share([])]);
    const { gameTypePublicUsers = [] } = (await read('typeA')) ?? {};
    expect(await partitions()).toEqual(gameTypePublicUsers.length ? all : none);
  });

  test('takes no game from the customer to whom the staff have copied it', async () => {
    // Changes the user in the store without touching the partitions.
    const own = (user: string) =>
      server.run(() => GameTypes.update('typeA', type => void Object.assign(type, { user })));
    // Now the game looks like one that the staff have copied for acme: root is its user, but the
    // partitions name acme.
    await own('root');
    await share(['adminA', 'adminB']);
    // Takes away adminA, who is of acme, from a game whose user isn't. Acme must stay nonetheless,
    // because it didn't get the game through the list.
    await share([]);
    expect(await read('typeA')).toMatchObject({ _groupId: ['acme', 'TrovelRoot'] });
    // The tests that follow need adminA as the user again.
    await own('adminA');
  });

  test('a look stays where a Location still wears it', async () => {
    await share(['adminB']);
    // Gives a Location a look of its own, or none when called without one, straight in the store.
    const wear = (gameTypeTheme?: string) =>
      server.run(() =>
        Games.update('locationB', location => {
          location.genericProperties.gameTypeTheme = gameTypeTheme;
        }),
      );
    await wear('themeA');
    // The game leaves themeA, and bolt would lose it, but its Location still wears it.
    await share(['adminB'], 'themeB');
    expect((await partitions()).theme).toBe(true);
    // The Location changes without an operation that would look at the partitions. So the game
    // puts themeA on and off once more, and this time nothing is left to hold it.
    await wear();
    await share(['adminB'], 'themeA');
    await share(['adminB'], 'themeB');
    expect((await partitions()).theme).toBe(false);
  });

  test('opens a look of the operator’s to the customer whose game the staff dress in it', async () => {
    const own = await callAs(server, 'root', createTheme, { name: 'House style' });
    // The look belongs to the operator and typeB to bolt. Dressing the game in it opens the look
    // to bolt and to no other customer.
    await callAs(server, 'root', updateGameType, 'typeB', { genericProperties: { gameTypeTheme: own } });
    const themes = async (reader: string) => (await readAs(server, reader, 'Themes', null, null)).Themes ?? [];
    // A customer receives the look, but not the list of partitions to which it is open.
    expect((await themes('adminB')).find(({ _id }) => _id === own)).not.toHaveProperty('_groupId');
    expect((await themes('adminA')).map(({ _id }) => _id)).not.toContain(own);
  });

  test('is for the staff alone', async () => {
    // The save isn't refused; the list is dropped from it without a word. The same goes for a new
    // game below.
    await callAs(server, 'adminA', updateGameType, 'typeA', { gameTypePublicUsers: ['adminB'] });
    const made = await add('adminA', 'Own', { gameTypePublicUsers: ['adminB'] });
    expect(await read(made)).not.toHaveProperty('gameTypePublicUsers');
    expect(await partitions()).toEqual(none);
  });
});

describe('the mail at the end of a game', () => {
  // Details that are accepted as they are. The tests lay their own over them, so a refusal comes
  // from the one field that a test has changed.
  const details = {
    gameTypeSendScores: 'all',
    gameTypeSendPhotos: 'none',
    gameTypeSendScoresFromEmail: 'default',
    gameTypeSendScoresTo: 'participants',
  };
  type Details = Parameters<typeof updateGameTypeEmailDetails>[1];
  const save = (more: Partial<Details> = {}) =>
    callAs(server, 'adminB', updateGameTypeEmailDetails, 'typeB', { ...details, ...more });
  const settings = async () => (await read('typeB'))?.genericProperties;

  test('is switched on by its own form, kept by the main one, and dropped with the switch', async () => {
    const main = (gameTypeSendEndEmail: boolean) =>
      callAs(server, 'adminB', updateGameType, 'typeB', { genericProperties: { gameTypeSendEndEmail } });
    await main(true);
    // The main form can't switch the mail on before its own form has been saved. Even the look
    // that an earlier test gave to typeB is gone, because a save that sends no state before
    // replaces the general settings.
    expect(await settings()).toEqual({});
    const [before] = [await read('typeB')];
    await save({
      gameTypeSendScoresBcc: ' a@b.example , c@d.example',
      gameTypeSendScoresToAddress: { en: 'x@y.example' },
      gameTypeSendScoresOnboardingText: { en: 'A mail will come' },
    });
    // The copies go to two addresses without the blanks around them. The fixed address is dropped,
    // since the mail goes to the participants, and the text for these stays.
    const stored = await settings();
    expect(stored).toMatchObject({
      gameTypeSendEndEmail: true,
      gameTypeSendScoresBcc: 'a@b.example,c@d.example',
      gameTypeSendScoresToAddress: null,
      gameTypeSendScoresOnboardingText: { en: 'A mail will come' },
    });
    // The version rises by one, while the time of the last update stays as it was.
    expect(await read('typeB')).toMatchObject({
      version: (before?.version ?? 0) + 1,
      lastUpdated: before?.lastUpdated,
    });
    // The main form sends only the switch, but the details from the other form survive while it is
    // on. Switched off, they go, and the switch alone remains.
    await main(true);
    expect(await settings()).toEqual(stored);
    await main(false);
    expect(await settings()).toEqual({ gameTypeSendEndEmail: false });
  });

  test('keeps the words that somebody else has written in another language meanwhile', async () => {
    const before = { gameTypeSendScoresSubject: { en: 'Scores' } };
    // The first round stores the English text. The other two start from that same state, so the
    // save with cn doesn't know of nl and must still leave it there.
    for (const language of ['en', 'nl', 'cn']) {
      await save({ gameTypeSendScoresSubject: { en: 'Scores', [language]: 'Scores' }, before });
    }
    const gameTypeSendScoresSubject = { en: 'Scores', nl: 'Scores', cn: 'Scores' };
    expect(await settings()).toMatchObject({ gameTypeSendScoresSubject });
  });

  test('goes to fixed addresses without the blanks between them', async () => {
    // Blanks go even from within the quoted part, and an empty text for a language is kept. The
    // onboarding text is null here, as there are no participants to tell of a mail.
    const addresses = { en: 'a@b.example, "c d"@e.example', nl: '' };
    await save({ gameTypeSendScoresTo: 'fixed', gameTypeSendScoresToAddress: addresses });
    expect(await settings()).toMatchObject({
      gameTypeSendScoresToAddress: { en: 'a@b.example,"cd"@e.example', nl: '' },
      gameTypeSendScoresOnboardingText: null,
    });
  });

  // Without a text the link has none in any language, which is the mistake that one of the rows
  // needs.
  const link = (en: string, text?: string): Details => ({
    gameTypeSendScoresLink: { en },
    gameTypeSendScoresLinkText: text ? { en: text } : {},
  });
  // Each row changes the valid details in one respect. The long link has 2,084 characters, 18 of
  // them before the row of x, and the sender's name is one letter over its 25. The comma at the
  // end of a list leaves an empty second address. Four addresses are refused even though each is
  // valid, where two were accepted above.
  test.each<[string, Details, string]>([
    ['neither scores nor photos', { gameTypeSendScores: 'none' }, 'scores'],
    [
      'a link without a text',
      link('https://a.example'),
      'Link Text is required when providing an extra link - Language en',
    ],
    ['a link in the clear', link('http://a.example', 'More'), 'Invalid Link URL (must start with https://) - en'],
    ['an endless link', link(`https://a.example/${'x'.repeat(2066)}`, 'More'), 'Link URL is too long'],
    ['a long name', { gameTypeSendScoresFromName: 'x'.repeat(26) }, 'Sender name is too long (max 25 characters)'],
    ['no recipients', { gameTypeSendScoresTo: 'fixed', gameTypeSendScoresToAddress: {} }, 'No to address found'],
    ['an empty address', { gameTypeSendScoresBcc: 'a@b.example,' }, 'Bcc invalid'],
    ['a list that poses as one address', { gameTypeSendScoresBcc: '"x"a@b.example;"y"@c.example' }, 'Bcc invalid'],
    ['four addresses', { gameTypeSendScoresBcc: 'a@b.cd,a@b.cd,a@b.cd,a@b.cd' }, 'Bcc invalid'],
    ['a foreign sender', { gameTypeSendScoresFromEmail: 'boss@bank.example' }, 'Invalid From E-mail'],
  ])('%s is refused', async (_, wrong, why) => {
    await expect(save(wrong)).rejects.toEqual(reason(why));
  });

  test('offers the senders that it accepts: a customer’s own, else the system’s', async () => {
    const offered = (userId: string) => callAs(server, userId, getFromInfo, 'app');
    // Acme has no settings of its own, so it is offered the system's senders and an empty name.
    expect(await offered('adminA')).toEqual({ emails: ['default', 'tours@operator.example'], name: '' });
    // Bolt has no senders of its own yet either, so the system's address is accepted. The same
    // save fails at the end of this test.
    await save({ gameTypeSendScoresFromEmail: 'tours@operator.example' });
    await server.run(() =>
      Settings.insert({
        _groupId: 'bolt',
        group: 'bolt',
        public: { companyName: 'Bolt Tours of the North & Söhne' },
        private: { emailSettings: { POSTMARK_MAIL_FROM_EMAILS: ['hi@bolt.example'] } },
      }),
    );
    // The company's name has 31 characters, but a sender's name may have no more than 25. The name
    // offered is cut to 23, so the form can be saved with it unchanged.
    expect(await offered('adminB')).toEqual({
      emails: ['default', 'hi@bolt.example'],
      name: 'Bolt Tours of the North',
    });
    // Own senders replace those of the system and don't add to them; only "default" is offered in
    // both cases.
    await save({ gameTypeSendScoresFromEmail: 'hi@bolt.example' });
    await expect(save({ gameTypeSendScoresFromEmail: 'tours@operator.example' })).rejects.toEqual(
      reason('From E-mail'),
    );
  });

  test('can’t get unchecked settings with the game itself', async () => {
    // Tries to bring in, while the game is made, a sender that the mail's own form would refuse.
    // The switch is kept, the address is dropped.
    const forged = { gameTypeSendEndEmail: true, gameTypeSendScoresFromEmail: 'boss@bank.example' };
    const id = await add('adminB', 'Forged', { genericProperties: forged });
    expect((await read(id))?.genericProperties).toEqual({ gameTypeSendEndEmail: true });
    await callAs(server, 'adminB', removeGameType, id);
  });
});
