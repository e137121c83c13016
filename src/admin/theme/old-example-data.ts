import type { Message } from '#model/play/messages.ts';

const property = (propertyName: Record<string, string>, value: number, propertyDemoIcon: string) => ({
  _id: propertyDemoIcon,
  propertyType: 'number' as const,
  propertyName,
  value,
  genericProperties: { propertyDemoIcon },
});

const coins = property({ en: 'Coins', nl: 'Munten' }, 1, '/images/Retro-Coin-icon.png');

/** The scores in the example; the last one hides behind the others. */
export const dummyProperties = [property({ en: 'Dollars', nl: 'Dollar' }, 1500, '/images/money-128.png'), coins, coins];

const texts = [
  'Lorem ipsum dolor sit amet.',
  'Consectetur adipiscing elit.',
  'Sed do eiusmod tempor incididunt ut labore.',
  'Ut enim ad minim veniam, quis nostrud.',
];

/** The messages of the example: the first comes from the team, and each next one answers. */
export const exampleChatMessages = texts.map(
  (message, i): Message => ({
    _id: `example${i}`,
    message,
    type: i % 2 ? 'HostToTeam' : 'TeamToHost',
    from: 'host',
    to: 'host',
    createdAt: new Date(2016, 11, 19, 14, 20 + i),
    readStatus: 'read',
  }),
);
