import type { Group } from '#model/places/groups.ts';
import type { Team } from '#model/play/teams.ts';

// The controls of the play screen depend on the team's open assignments, buttons and codes.

type Events = Pick<Team, 'events'>;

/** The number of assignments and messages that wait for the team. */
export const openInboxItems = ({ eventSteps = [] }: Pick<Team, 'eventSteps'>, unread = 0): number =>
  eventSteps.filter(({ userAction }) => userAction && !['pending', 'expired'].includes(userAction.status)).length +
  unread;

/** Triggers that players start by a button, as far as the team sees them. */
export const buttonTriggers = ({ events }: Events) =>
  events.filter(
    ({ eventType, hidden, genericProperties }) =>
      eventType === 'user' && genericProperties.eventVisible === true && !hidden,
  );

export const hasCodesToScan = ({ events }: Events): boolean => events.some(({ eventType }) => eventType === 'qrcode');

/** Whether the team sees the ranking: its own setting counts before the game's. */
export const seesRanking = (
  { showHighscores }: Pick<Team, 'showHighscores'>,
  { game }: Pick<Group, 'game'>,
): boolean =>
  showHighscores ? showHighscores.visible !== false : game.properties.some(property => property.propertyShowHighscore);
