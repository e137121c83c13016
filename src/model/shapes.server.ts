import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import { isLanguageCode } from '#core/languages.ts';
import type { NewTheme } from '#core/theme.ts';
import {
  address,
  date,
  eachOf,
  flag,
  listOf,
  milliseconds,
  number,
  oneOf,
  orNull,
  record,
  type Shape,
  scalar,
  seconds,
  text,
} from '#platform/shared/shapes.ts';
import { type GameSetting, GameSettings, type Integration, Integrations } from './booking/booking.ts';
import { gameSettingFields } from './booking/booking-operations.ts';
import { actionSettings } from './content/action-settings.ts';
import { file, mediaShapes } from './content/media-shapes.ts';
import { route, shapesOf, texts } from './content/setting-rules.ts';
import { action, gameSettings, kind, point, property, trigger } from './content/shapes.server.ts';
import { type Icon, Icons } from './office/icons.ts';
import { GroupStats, type GroupStatsSnapshot, type PlayedDevice, type PlayedTeam } from './office/statistics.ts';
import { type Theme, Themes } from './office/themes.ts';
import { type ARItem, ARItems } from './office/trackers.ts';
import { groupFields } from './places/group-request.ts';
import { type Group, Groups } from './places/groups.ts';
import { locationFields } from './places/location-operations.ts';
import { Games, type Location } from './places/locations.ts';
import { type Answer, Answers } from './play/answers.ts';
import { type Device, type DeviceRecord, Devices } from './play/devices.ts';
import { type LiveLogItem, LiveLogItems } from './play/live-log.ts';
import { type Message, Messages } from './play/messages.ts';
import type { AnswerData, AssignmentStatus, Outcome, StepEntry, StepTimer, UserAction } from './play/progress.ts';
import { type MapOverlay, type Team, type TeamContact, Teams } from './play/teams.ts';
import { type Upload, Uploads } from './play/uploads.ts';

// How documents are read, whatever older versions, imports and other programs have stored. Fields that nothing here names
// come as they are.

const { gameName, gameLanguages, ...ofLocation } = shapesOf(locationFields);
const location = record<Location>(
  {
    gameName,
    gameLanguages,
    genericProperties: gameSettings,
    properties: listOf(property),
    events: listOf(trigger),
    actions: listOf(action),
  },
  { ...ofLocation, gameCenterLatLng: point, archived: flag },
);
Games.readAs(location);

const { groupName, groupGameDate, groupLanguages, ...ofGroup } = shapesOf(groupFields);
const group = record<Group>(
  { groupName, groupGameDate, groupLanguages, game: location, groupAccessCode: text, groupGameCode: text },
  {
    ...ofGroup,
    groupGPX: orNull(route.shape),
    groupHostCode: text,
    events: listOf(trigger),
    activated: flag,
    locked: flag,
    archived: flag,
  },
);
Groups.readAs(group);

Integrations.readAs(
  record<Integration>(
    { userId: text, code: text, bokun: record<{ domain: string }>({ domain: text }) },
    { started: milliseconds },
  ),
);
const { gameId, ...ofGameSetting } = shapesOf(gameSettingFields);
GameSettings.readAs(
  record<GameSetting>({ partition: text, gameId }, { ...ofGameSetting, isDuplicate: flag, created: milliseconds }),
);

const statuses: Record<AssignmentStatus, true> = {
  new: true,
  retry: true,
  'retry-blocked': true,
  pending: true,
  expired: true,
  declined: true,
  sticky: true,
};
/** Whether something is shown, as the settings of an action said. */
const shown = { visible: flag };

const answer = record<AnswerData>(
  {},
  { actionId: text, answer: text, targetEventId: text, photoId: text, videoId: text, teamId: text, language: text },
);
const step = record<StepEntry>(
  { eventId: { read: text.read }, step: number },
  {
    data: orNull(answer),
    timer: record<{ visible: boolean }>({}, shown) as Shape<StepTimer>,
    userAction: orNull(
      record<UserAction>(
        { actionType: kind, status: oneOf(...(Object.keys(statuses) as AssignmentStatus[])), timestamp: number },
        {
          ...shapesOf(actionSettings),
          timeoutStart: number,
          retryTimeoutUntil: number,
          lateUntil: number,
          answeredAt: number,
          try: number,
          missedBy: listOf(text),
          corrected: number,
        },
      ),
    ),
  },
);

const language: Shape<string> = {
  read: value => (typeof value === 'string' && isLanguageCode(value) ? value : undefined),
};
Teams.readAs(
  record<Team>(
    {
      groupId: text,
      teamName: text,
      properties: listOf(property),
      events: listOf(trigger),
      created: milliseconds,
      lastUpdated: milliseconds,
    },
    {
      teamLanguage: language,
      teamPlayerCount: scalar as Shape<number | string>,
      fields: orNull(record<TeamContact>({}, { email: text, phone: text })),
      currentMain: record<Partial<DeviceRecord>>({}),
      eventSteps: listOf(step),
      reviewSteps: listOf(step),
      stickySteps: listOf(step),
      placeableEvents: listOf(trigger),
      placedEvents: listOf(trigger),
      mapOverlay: record<MapOverlay>(
        {},
        {
          ...shown,
          image: mediaShapes.image,
          closeInfo: record<NonNullable<MapOverlay['closeInfo']>>(
            {},
            { closeable: flag, closeButtonText: texts.shape },
          ),
        },
      ),
      mapGPX: record<NonNullable<Team['mapGPX']>>({}, { ...shown, gpx: route.shape }),
      othersVisible: record<{ visible: boolean }>({}, shown),
      showHighscores: record<{ visible: boolean }>({}, shown),
      invisible: flag,
      playerIconId: text,
      playerIconSize: number,
    },
  ),
);

Devices.readAs(
  record<Device>(
    { deviceId: text, teamId: text, groupId: text, created: milliseconds },
    { deviceName: text, playerName: text, deviceLanguage: language },
  ),
);

Messages.readAs(
  record<Message>(
    { message: text, createdAt: date },
    { ...mediaShapes, linkUrl: texts.shape, linkText: texts.shape, silent: flag },
  ),
);
Uploads.readAs(record<Upload>({ fileInfo: file }));
Answers.readAs(record<Answer>({ answer: text }, { createdAt: date }));
LiveLogItems.readAs(
  record<LiveLogItem>(
    { createdAt: date, validateStepResult: record<Partial<Outcome>>({}, { message: text }) },
    { eventStep: step, data: orNull(answer) },
  ),
);

GroupStats.readAs(
  record<GroupStatsSnapshot>(
    {
      group,
      teams: listOf(
        record<PlayedTeam>({
          teamName: text,
          properties: listOf(property),
          created: milliseconds,
          lastUpdated: milliseconds,
        }),
      ),
      devices: listOf(record<PlayedDevice>({ created: milliseconds }, { lastUpdated: milliseconds })),
    },
    { gameDay: seconds },
  ),
);

const isText = ([, value]: [string, unknown]) => typeof value === 'string';
/** The fields that say how something looks: all of them are texts. */
const looks = Object.fromEntries(
  Object.entries(FALLBACK_THEME)
    .filter(isText)
    .map(([name]) => [name, text]),
);
Themes.readAs(
  record<Theme>(
    { name: text, createdAt: milliseconds, lastUpdated: milliseconds },
    { ...looks, newTheme: eachOf(text) as Shape<NewTheme> },
  ),
);

const size: Shape<[number, number]> = {
  read: value =>
    Array.isArray(value) && value.length === 2 && value.every(Number.isFinite)
      ? (value as [number, number])
      : undefined,
};
Icons.readAs(record<Icon>({ url: address }, { size, gameTypeIds: listOf(text) }));
ARItems.readAs(
  record<ARItem>(
    { name: text, trackerImage: address, createdAt: date, lastUpdated: date },
    {
      trackerThumb: address,
      trackerImageWidth: number,
      trackerImageHeight: number,
      mindFileUrl: address,
      rating: number,
    },
  ),
);
