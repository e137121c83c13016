import { homeOf, type PartitionedDocument, TrovelRoot } from '../partitions.ts';
import type { GameTypeSettings } from './game-types.ts';

type Homed = Pick<PartitionedDocument, '_groupId'>;

/**
 * Whether a game that was made there names addresses of others than this customer. The operator's own games are written for
 * all customers, with the addresses that they name.
 */
export const isOfOthers = (source: Homed, customer: string | undefined): boolean => {
  const home = homeOf(source);
  return !!home && home !== customer && home !== TrovelRoot;
};

/**
 * The settings of a game for its copy at this customer, without the addresses that another customer gave: results of its
 * guests would be mailed there. A mail that went to fixed addresses goes to nobody then: it isn't written for guests.
 */
export function withOwnReceivers<S extends GameTypeSettings>(
  settings: S,
  source: Homed,
  customer: string | undefined,
): S {
  if (!isOfOthers(source, customer)) return settings;
  const { gameTypeSendScoresBcc, gameTypeSendScoresToAddress, ...others } = settings;
  return others as S;
}
