import type { Group } from '#model/places/groups.ts';
import type { Team } from '#model/play/teams.ts';

// What the play screen offers depends on what the team has to do, to press and to scan.

type Events = Pick<Team, 'events'>;

/** Assignments and messages that wait for the team. */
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

/** The team's own setting counts before the game's. */
export const seesRanking = (
  { showHighscores }: Pick<Team, 'showHighscores'>,
  { game }: Pick<Group, 'game'>,
): boolean =>
  showHighscores ? showHighscores.visible !== false : game.properties.some(property => property.propertyShowHighscore);
