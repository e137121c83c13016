/**
 * How much anybody may take: every number that stops a flood, and that honest people could meet. Each row says what is
 * counted, and for whom together | what happens above it | which honest case needs so much. What holds for several rows
 * stands above them. Nothing else stands here, so that all folders may read it.
 */

const second = 1000;
const minute = 60 * second;
const hour = 60 * minute;
const megabyte = 1_000_000;
const mebibyte = 1024 * 1024;

/** So much may be taken at once; then it comes back at this rate, for each millisecond. */
export interface Allowance {
  atOnce: number;
  perMs: number;
  /** The part of it that somebody new has, where that is less. */
  atFirst?: number;
  /** With so many more, the wait for the next one grows to its full length, instead of being so long at once. */
  slowsWithin?: number;
}

/**
 * Milliseconds of the one thread in which everything runs | rests for a multiple of the time, 3 s at most for one piece of
 * work, while others have work.
 */
export const threadTime = {
  /** One connection | many times what a phone in a game needs; a new one has enough to open a page. */
  connection: { atOnce: 200, perMs: 0.01, atFirst: 50 },
  /** New connections of a network | two hundred phones in a hotel begin their game at once. */
  arrivals: { atOnce: 6000, perMs: 0.15 },
  /** Plain requests of a network | two thousand phones open the page within a minute, at a festival or behind one mobile network. */
  requests: { atOnce: 6000, perMs: 0.4 },
  /** Plain requests of a network together with its lines that take little; only the requests wait | a crowd plays while others come. */
  requestsBesideLines: { atOnce: 8000, perMs: 0.5 },
  /** Connections of a network that take little each | two hundred phones in a hotel play. */
  lightWork: { atOnce: 5000, perMs: 0.4 },
  /**
   * What connections of a network take beyond their own | an author makes dozens of groups with a large game, a game leader
   * writes to hundreds of teams; both have been here for minutes by then.
   */
  heavyWork: { atOnce: 6000, perMs: 0.02, atFirst: 1000 },
  /** Timers of a group | a dozen ring each second. */
  timersOfGroup: { atOnce: 1000, perMs: 0.02 },
  /** Timers of all groups of a customer | hundreds of groups begin at the same full hour. */
  timersOfCustomer: { atOnce: 2000, perMs: 0.1 },
} satisfies Record<string, Allowance>;

/** Messages that one phone writes | wait, and none is refused | many times what people type in a minute. */
export const writtenMessages: Allowance = { atOnce: 60, perMs: 1 / second };
/** Letters of a message; a longer one counts as several | what people type on a phone, with the record of a photo. */
export const writtenMessage = 3000;

/**
 * Wrong passwords, codes and PINs | the next ones are refused unseen; codes and PINs wait for their turn, the right one too.
 * Right ones never count.
 */
export const wrongGuesses = {
  /** One network at one account or team | a family, or a team's phones, behind one address mistype. */
  ofNetworkAtTarget: { atOnce: 20, perMs: 1 / minute },
  /**
   * All networks together at one account or team | its owner still signs in from networks from which somebody has done so
   * before, and from a new one by the next row.
   */
  atTarget: { atOnce: 100, perMs: 1 / minute },
  /** A new network at an account at which others have guessed too often | its owner is on the way. */
  ofNewNetwork: { atOnce: 5, perMs: 1 / hour },
  /**
   * All new networks together at one account, whatever tries they have left | its owner signs in from a known network, or by
   * a link for a new password.
   */
  ofNewNetworks: { atOnce: 1000, perMs: 1 / minute },
  /**
   * One network, whatever it guesses at, but for PINs | a mobile network shows hundreds of people under one address; 30
   * teams of a school type their PINs, whatever a pupil tries.
   */
  ofNetwork: { atOnce: 300, perMs: 1 / minute },
  /** One network at codes that open a game by themselves | a thousand pupils of a school begin together, and many mistype. */
  codes: { atOnce: 200, perMs: 1 / (10 * second), slowsWithin: 20 },
} satisfies Record<string, Allowance>;

/** What one network has made without a login, or by the code of a group | refused for some minutes. */
export const madeByStrangers = {
  /** Games that visitors open | all visitors of a museum stand behind one address, 1,500 on a busy day. */
  games: { atOnce: 100, perMs: 5 / minute },
  /** Accounts | a whole course registers in one room. */
  accounts: { atOnce: 30, perMs: 1 / minute },
  /** Teams of a group | the whole group stands behind one address, and makes its teams anew when it plays twice. */
  teams: (planned: number): Allowance => ({ atOnce: Math.max(30, 2 * planned), perMs: 3 / minute }),
};

/** Teams for which a game that a visitor opens counts as planned | a school of 60 pairs plays one together. */
export const plannedByVisitors = 50;

/** Phones of a team that a month's bill counts | the others count nowhere | a whole class plays as one team. */
export const billedPhones = 50;

/** A customer of IPv6 often has thousands of networks: together they may guess and make so many times what one may. */
export const wideShare = 5;

/**
 * What a day's use may come to | refused until the next day. Customers who registered from one network, and whom the
 * operator doesn't know yet, count as one: a course registers in one room, and tries what a single customer would.
 */
export const eachDay = {
  /**
   * Bytes that players may send for a group, sent or not; one network as much as it leaves to the others | hundreds of teams
   * film behind one address; whoever is refused here loses an answer.
   */
  bytesOfGroup: 100_000 * megabyte,
  /**
   * The same for all groups of a customer | hundreds of groups film on one Saturday, some gigabytes each. Those of
   * customers whom nobody knows send as much as one group may.
   */
  bytesOfGroups: 40 * 50_000 * megabyte,
  /**
   * Teams that players make in a group whose customer pays for each, and as many that its game leaders make in advance | a
   * month's bill takes them all, and the log names the group | it plays twice, and some teams are a mistake. As many as in
   * the whole week before may always come: in a museum a game goes on for months, whatever was planned.
   */
  paidTeams: (planned: number) => 2 * planned + 30,
  /** What authors of a customer use | far more than any need: who gets there is an attacker, or a program gone wrong. */
  byAuthors: {
    /** Bytes of uploads. */
    bytes: 20_000 * megabyte,
    /** Letters that are spoken. */
    letters: 2_000_000,
    /** Copies of games: new game types, Locations and groups. */
    games: 5000,
    /** Letters by which stored records grow | a thousand groups of a game with 400 triggers come to a third of it. */
    records: 5_000_000_000,
  },
  /**
   * Web calls of customers from one network whom the operator doesn't know | left out | a first outing's teams call at dozens
   * of triggers.
   */
  webCallsOfStrangers: 1000,
  /**
   * Letters that are spoken for all customers together whom the operator doesn't know | a customer tries a whole tour in all
   * languages, and others still have theirs.
   */
  lettersOfStrangers: 400_000,
  /**
   * Letters by which players' calls make stored records longer, for a group, and for all groups of customers from one network
   * whom the operator doesn't know | the live log and the list of answers leave out what comes, and no answer is refused |
   * hundreds of teams play all day in a fiftieth of it.
   */
  recordsOfPlayers: 10_000_000_000,
  /** Letters of long messages to all teams in a customer's games | left out | thousands of them at large events. */
  saidInGames: 5_000_000_000,
};

export const mailsOut = {
  /** Mails with words of a customer's authors | leave later | hundreds of teams get their results in the same hour. */
  ofCustomer: { atOnce: 2000, perMs: 2000 / hour },
  /**
   * Receivers in a day, for all customers together who registered by themselves | wait for the next days | after two floods
   * a new customer's first outing with 30 teams still mails its results.
   */
  ofStrangers: 600,
  /**
   * Notices to the operator of groups that play today: of these customers' groups, and of games that visitors start | no more
   * are sent | a busy day's first outings.
   */
  notices: 50,
  /**
   * Addresses to which a group's results are mailed by hand in a day | refused | each team asks for a further one or two, and
   * has mistyped its own.
   */
  byHand: (teams: number) => 30 + 3 * teams,
  /** Further addresses at which a customer's office hears of credits and bookings | refused | everybody who works there. */
  toOffice: 30,
  /**
   * Such addresses that are written to in a day, for customers of one network whom the operator doesn't know | left out: the
   * account's own hears all the same | a whole course registers in one room, and each names a colleague.
   */
  toOfficesOfStrangers: 60,
  /** Links to one account in an hour, of each kind | refused | somebody looks for the mail and asks again. */
  linksEachHour: 5,
  /** Links that confirm one address, whichever accounts ask for them | the same. */
  linksToAddress: { atOnce: 5, perMs: 5 / hour },
  /**
   * Links to addresses that nobody has proved, from customers of one network whom the operator doesn't know | refused for a
   * minute | a whole course registers in one room, and many ask twice.
   */
  linksOfStrangers: { atOnce: 60, perMs: 1 / minute },
};

/** What one connection may have on its way | is closed, unless a row says otherwise. */
export const oneConnection = {
  /** Bytes of a message before anybody is signed in | a page packs 64,000 letters into one. */
  messageOfStranger: 200_000,
  /** Bytes of any message | the longest page of an author. */
  message: megabyte,
  /** Bytes that wait for the login with which a page goes on | no page comes near. */
  unread: 2 * megabyte,
  /** Bytes that wait for earlier calls | no page comes near. */
  undone: 8 * megabyte,
  /** Bytes that wait to be sent, and messages | a phone that is further behind is better off starting anew. */
  unsentBytes: 20 * megabyte,
  unsentMessages: 100_000,
  /** Subscriptions | far more than any page holds. */
  subscriptions: 500,
  /** Publications that are asked at the same time | the next one waits | a page shows in parts anyway. */
  asked: 4,
  /** Calls that run at the same time | the next one waits | a phone sends its photos while its team plays. */
  calls: 20,
  /** Secrets of a browser | the others are passed over | tabs that open in the same moment have one each. */
  browserSecrets: 20,
  /** Things to do | no more is read for a while | a phone comes back with all that it kept. */
  toDo: 1000,
};

/** Bytes of what a plain request brings | refused | notices of other servers are short, and files come another way. */
export const requestBody = 300_000;

/** What one call may bring | refused. */
export const oneCall = {
  /** Values | several times what players, game leaders and outside systems send. */
  values: 200,
  /** Values from those who write games | several times an author's longest page, or a push to all Locations. */
  valuesOfAuthors: 5000,
  /** Fields of one record | several times those of any form. */
  fields: 500,
  /** Items of a list that are merged one by one with another author's | the list as a whole counts | pages, links, options. */
  mergedItems: 200,
  /** Records and lists within each other | several times what people's records hold. */
  depth: 50,
  /** Letters of a record that may hold anything | it reaches other people's phones. */
  openRecord: 100_000,
  /** Teams that a game leader makes by one press | an event's teams; the button can be pressed again. */
  teams: 30,
  /** Languages in which an author has Locations spoken anew | those of a tour; the button can be pressed again. */
  spokenLanguages: 3,
};

/** What one trigger may set off: nobody else is served meanwhile. Letters, unless a row says otherwise. */
export const oneHappening = {
  /** Steps of a team's triggers | the rest is left out | far more than any game needs at once. */
  steps: 1000,
  /** Triggers that fire each other, one within the other | the same. */
  withinEachOther: 200,
  /** Letters of all teams that it changes | the latest come first, the others later | 250 teams with 400 triggers. */
  ofTeams: 100_000_000,
  /** Letters of the teams that come later, at a time. */
  ofEarlierTeams: 20_000_000,
  /** Letters in chats | the latest teams alone hear it | twenty messages in eight languages to 500 teams. */
  said: 50_000_000,
  /** Lines of the live log, and their letters | left out | a game leader follows it live. */
  lines: 200,
  logged: 500_000,
  /** Letters of one line | cut. */
  line: 2000,
};

/** Letters of a text, by the field that holds it | refused, unless it is stored already | many times what people write. */
export const oneText = {
  fields: {
    gameName: 100,
    gameBillingTag: 100,
    gameTypeBillingTag: 100,
    groupBillingTag: 100,
    eventName: 200,
    title: 1000,
    gameTypeSendScoresSubject: 1000,
    gameTypeSendScoresBody: 50_000,
  },
  others: 20_000,
  /** Names of fields: ids and languages, where people's records differ. */
  names: 200,
  /** Languages that a text has, in place of letters | several times those that a game can have. */
  languages: 100,
};

/** Letters of a team's answer | the field takes no more | an essay. */
export const oneAnswer = 10_000;

/** Letters of one stored record | refused | the largest game; a longer one would keep everybody waiting when it is read. */
export const storedRecord = 20_000_000;

/** What one game type may hold | refused; it can always be made smaller. */
export const oneGame = {
  /** Triggers | several times those of the largest game that anybody plays: each team has a copy of its own. */
  triggers: 1000,
  actions: 5000,
  /** Letters of all its parts | the longest texts in all languages come to a fraction of it. */
  letters: 20_000_000,
};

/** Bytes of one file | refused. */
export const oneFile = {
  /** What players and game leaders send | a phone's largest photo; a film of some minutes. */
  photo: 15 * mebibyte,
  video: 650 * mebibyte,
  /** What authors send | several times what a page should load. */
  icon: mebibyte,
  picture: 25 * mebibyte,
  sound: 25 * megabyte,
  route: 25 * mebibyte,
  arPicture: 5 * mebibyte,
  vrPicture: 15 * mebibyte,
  /** An exported game | the largest game with its texts in all languages. */
  game: 100 * mebibyte,
  /** What an imported game has at another server, and what the speech service has spoken | stays there. */
  brought: 200 * megabyte,
  broughtPicture: 30 * megabyte,
};
