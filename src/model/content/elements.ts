import { GameTypeEventActions } from './actions.ts';
import { inOrder } from './element-order.ts';
import type { Elements } from './in-use.ts';
import { GameTypeProperties } from './properties.ts';
import { GameTypeEvents } from './triggers.ts';

/** All that a game type consists of, each list in its order. */
export async function elementsOfType(gameTypeId: string): Promise<Elements> {
  return {
    properties: await GameTypeProperties.find({ gameTypeId }, inOrder),
    triggers: await GameTypeEvents.find({ gameTypeId }, inOrder),
    actions: await GameTypeEventActions.find({ gameTypeId }, inOrder),
  };
}
