import { type Chain, TestGame } from '#model/play/engine/test-game.ts';

const message = { en: 'What did the old miller see when he looked out of his window? '.repeat(3) };
const chain: Chain = {
  settings: { eventActive: true, eventVisible: true },
  actions: [
    ['changeproperty', { operator: 'sum', value: 1 }, 'points'],
    ['sendchatmessage', { message }],
    ['askopenquestion', { question: message, answer: { en: 'a boat' }, openDirect: true }],
    ['changelatlngvisible', { value: true }, 'place1'],
    ['stopgame'],
  ],
};

/** A question that can be answered again and again, each time for a point. */
const riddle: Chain = {
  settings: { eventActive: true, eventMultiUse: true },
  actions: [
    ['askopenquestion', { question: message, answer: { en: 'a boat' } }],
    ['changeproperty', { operator: 'sum', value: 1 }, 'points'],
  ],
};

export const placeCount = 60;

/**
 * A group's game of 60 triggers, "place0" and on, and 300 actions. Each brings points, a message and a question. The
 * trigger "riddle" stands beside them.
 */
export const busyGame = () => {
  const places = Array.from({ length: placeCount }, (_, i) => [`place${i}`, chain] as const);
  const properties = [['points', { propertyDisplayUser: true }]] satisfies [[string, object]];
  return new TestGame({ ...Object.fromEntries(places), riddle }, { properties }).group;
};
