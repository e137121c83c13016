import { observable, runInAction } from 'mobx';
import { publicSettings } from '#platform/shared/settings.ts';
import { DEFAULT_THEME } from './default-theme.ts';
import { officeLanguages, textLanguages } from './i18n/text-languages.ts';

const customerLanguages = observable.box<readonly string[] | undefined>(undefined, { deep: false });

/** A customer's own player languages, on its pages for as long as the login lasts; without any, the deployment's count. */
export function setPlayerLanguages(languages?: readonly string[]): void {
  runInAction(() => customerLanguages.set(languages?.length ? languages : undefined));
}

/** The deployment's player languages, whoever is logged in. */
export function deploymentLanguages(): readonly string[] {
  const { LANG_PRIORITY: chosen } = publicSettings();
  return chosen?.length ? chosen : textLanguages;
}

/** A list of plain texts: with narrower types, `includes` would take only what is in it. */
const names = (...list: string[]): readonly string[] => list;

const flagCodes = names(...textLanguages, 'gr', 'hr', 'hu', 'me', 'mk', 'pl', 'ro', 'sk', 'cz');

/** Pictures by language code, and so all codes there are; more languages have a flag than have texts. */
const flags: Readonly<Record<string, string>> = {
  ...Object.fromEntries(flagCodes.map(code => [code, `/images/flag-icons/${code}.svg`])),
  en: '/images/flag-icons/uk-en.svg',
};

/** The constants that client and server share, and what the deployment sets in their place. */
export const globals = {
  /** Timing lines in the server's log. */
  get VERBOSE() {
    return publicSettings().VERBOSE ?? false;
  },
  /** Maps take every position, however inaccurate. */
  get DEBUG() {
    return publicSettings().DEBUG ?? false;
  },

  /** The player languages, the most preferred first; screens follow a change. */
  get AVAILABLE_LANGUAGES() {
    return customerLanguages.get() ?? deploymentLanguages();
  },
  AVAILABLE_LANGUAGES_ADMIN: names(...officeLanguages),
  LANGUAGE_FLAG_ICONS: flags,

  /** Pixels. */
  AVAILABLE_ICON_SIZES: [
    { size: 'XS', value: 20 },
    { size: 'S', value: 30 },
    { size: 'M', value: 40 },
    { size: 'L', value: 50 },
    { size: 'XL', value: 60 },
  ],
  /** Pixels of the longer side of a map icon that names no size. */
  IMG_SIZE_MAX: 40,

  /** Pages that need no login. */
  OPEN_PAGES: names('privacy', 'adminLogin', 'home', 'login', 'adminZips'),
  /**
   * Denied to all but admins before the office's layout is drawn. It isn't the lock: `AdminLayout` keeps every page of the
   * office closed, listed here or not, and the server what they show and change.
   */
  ADMIN_PAGES: names(
    'gametype.edit',
    'gametype.create',
    'game.rollout.edit',
    'game.rollout.create',
    'adminSettings',
    'adminMain',
    'theme.create',
    'theme.edit',
  ),
  PLAY_PAGES: names(
    'play.home',
    'teamSelection',
    'play.inbox',
    'play.inbox.item',
    'play.messages',
    'play.messages.item',
    'play.disclaimer',
  ),
  GAME_LEADER_PAGES: names('gameleaderDashboard', 'gameleaderGroupSelection', 'gameleaderScoresOverview'),

  /** Metres: a position counts only when it is more accurate than this. */
  get MIN_ACCURACY() {
    return publicSettings().minAccuracy ?? 150;
  },
  /** Milliseconds to wait for each position. */
  LOCATION_FINDING_TIMEOUT: 15_000,
  /** Milliseconds between two position reports, unless the deployment names its own. */
  TRACK_WAIT_FOR: 1000,
  /** Metres, as authors enter a trigger's radius. */
  DEFAULT_RADIUS: 14,
  DEFAULT_RADIUS_RANDOM: 25,
  /** Latitude, longitude. */
  DEFAULT_POS: [52.3574, 4.8662],
  DEFAULT_POS_LAT: 52.3574,
  DEFAULT_POS_LNG: 4.8662,
  DEFAULT_ZOOM: 12,
  /** The closest zoom of the satellite pictures. */
  MAX_ZOOM: 18,
  DEFAULT_ZOOM_PLAY: 15,
  DEFAULT_ZOOM_PLAY_CLOSEUP: 17,
  DEFAULT_ZOOM_FIND: 16,

  // What a step of a trigger's chain came to. 1 to 10: the team has to do something first.
  INPUT_REQUIRED: 1,
  VALIDATION_FAILED: 2,
  WRONG_ANSWER: 3,
  APPROVAL_REQUIRED: 4,
  APPROVAL_DENIED: 5,
  WRONG_ANSWER_REJECTED: 6,
  ALREADY_IN_INBOX: 7,
  WRONG_ANSWER_RETRY_TIMEOUT: 8,
  WAIT_FOR_RETRY_TIMEOUT: 9,
  QUESTION_EXPIRED: 10,
  // 50 to 100: good news.
  PROPERTY_AWARD: 50,
  GAMELEADER_MESSAGE: 99,
  NO_MORE_ACTIONS: 100,
  // 600 and above: errors of the back office.
  EMPTY_ZIP: 600,
  // Internal errors count down from 1000.
  TIMER_NOT_RUNNING: 995,
  TIMER_PAUSED: 996,
  TIMER_REMOVED: 997,
  CODE_ERROR: 998,
  UNKNOWN_ACTION: 999,

  /** Milliseconds before a notice shows. */
  ALERT_INTERVAL: 150,
  /** Milliseconds: a choice made sooner is confirmed first. */
  MIN_ANSWER_TIME: 5000,

  /** The only kinds that a game leader may check by hand. */
  ACTION_TYPES_MANUAL_CHECK: names('askphoto', 'askvideo', 'askopenquestion'),
  /** Kinds answered by a confirmation or a choice, never wrong. */
  ACTION_TYPES_MESSAGE: names('sendmessage', 'sendassignmentmessage', 'sendchatmessage', 'takeproperty', 'fireblank'),

  /** Credits below which a customer is warned, unless their settings say otherwise. */
  DEFAULT_CREDIT_THRESHOLD: 10,
  /** Editions with a data-processing agreement of their own. */
  CUSTOM_GDPR_PROCESSING_AGREEMENTS: [{ key: 'trovel-dastrel', template: 'processing-agreement-template-dastrel' }],

  DEFAULT_THEME,
} as const;
