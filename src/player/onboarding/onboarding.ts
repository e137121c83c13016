import { autorun, makeAutoObservable, runInAction, toJS } from 'mobx';
import type { RouteName } from '#core/routes.ts';
import { type ContactField, type Group, Groups, isFull } from '#model/places/groups.ts';
import type { DeviceRecord } from '#model/play/devices.ts';
import type { setFieldForTeam as SetFieldForTeam } from '#model/play/team-operations.ts';
import { isMadeInAdvance, type Team, type TeamContact, Teams } from '#model/play/teams.ts';
import { clientState, pageClient, pageRouter } from '#platform/client/page.ts';
import { remote } from '#platform/client/remote.ts';
import { stateKey } from '#platform/client/state.ts';
import { accessCode, accessTeam, activeTeam } from '#ui/client-state.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import { introduceDevice, lastPlayerName, ownDeviceId } from '../device.ts';
import { madeEarlier, makeTeam, tellFailure } from './new-teams.ts';
import { existingTeamPages, newTeamPages, type PageName, toldBy } from './page-lists.ts';

const setFieldForTeam = remote<typeof SetFieldForTeam>('setFieldForTeam');

/** The answers for a new team so far, as they were typed. */
export interface NewTeam {
  teamName: string;
  teamPlayerCount?: string;
  teamPIN?: string;
  fields: TeamContact;
}

/** The team that a phone joins. Of one that came with its code nothing but the id is known. */
export type ChosenTeam = Pick<Team, '_id'> & Partial<Team>;

/**
 * Stands beside the address while a new team passes its game's code on: that happens in another app, and many phones load
 * the page anew when their player comes back.
 */
const sharing = 'sharing';

interface UnfinishedTeam {
  groupId: string;
  newTeam: NewTeam;
  currentPage: number;
}

/** The answers for a new team, kept for players who look an address up in another app and find the page loaded anew. */
const unfinishedTeam = stateKey<UnfinishedTeam>('unfinishedTeam', { keep: 'login' });

/** The onboarding whose questions are open, or were left half answered. */
let begun: Onboarding | undefined;
let stopKeeping = () => {};

/** The way of a phone into a team: a new one, or one that plays already. */
export class Onboarding {
  newTeam: NewTeam = { teamName: '', fields: {} };
  deviceInfo: DeviceRecord = { playerName: lastPlayerName(), deviceId: ownDeviceId() ?? '' };
  /** The team that this phone wants to join. */
  existingTeam?: ChosenTeam = undefined;
  /** The code of that team, with which its players signed in. */
  accessCode?: string = undefined;
  pages: readonly PageName[] = ['intro'];
  currentPage = 0;
  processing = false;
  /** Contact data that the chosen team lacks. They are sent once the PIN was right. */
  #missing: Partial<Record<ContactField, string>> = {};

  constructor(readonly opened: Group) {
    makeAutoObservable(this, { opened: false }, { autoBind: true });
  }

  get group(): Group {
    return Groups.live.findOne(this.opened._id) ?? this.opened;
  }

  get teams(): readonly Team[] {
    return Teams.live.find({ groupId: this.opened._id }, { sort: { teamName: 1 } });
  }

  /** The teams that players may join. Who started alone, without a question, has no name that anybody knows. */
  get openTeams(): readonly Team[] {
    return this.group.groupIsInstant ? this.teams.filter(isMadeInAdvance) : this.teams;
  }

  /** This phone has a team already. */
  get hasGame(): boolean {
    return this.teams.some(({ _id }) => _id === clientState.get(activeTeam));
  }

  get groupFull(): boolean {
    return isFull(this.group, this.teams.length);
  }

  /** Whether players may make a team. */
  get takesTeams(): boolean {
    return !this.groupFull && !this.group.locked;
  }

  get pageName(): PageName | undefined {
    return this.pages[this.currentPage];
  }

  get unfinished(): UnfinishedTeam | undefined {
    const { pages, pageName, newTeam, currentPage } = this;
    const isNew = currentPage > 0 && pages.includes('summary') && pageName !== 'share';
    return isNew ? { groupId: this.opened._id, newTeam: toJS(newTeam), currentPage } : undefined;
  }

  goOnWith({ newTeam, currentPage }: UnfinishedTeam): void {
    this.setPagesNew();
    this.newTeam = newTeam;
    this.currentPage = Math.min(currentPage, this.pages.indexOf('summary'));
  }

  setPagesNew(): void {
    this.existingTeam = undefined;
    this.pages = newTeamPages(this.group);
    this.currentPage = 1;
  }

  /** With a team's code nobody chooses: the players are sent to that team. */
  setPagesExisting(teamId?: string, code?: string): void {
    const isGiven = !!teamId && !!code;
    this.existingTeam = isGiven ? { _id: teamId } : undefined;
    this.accessCode = isGiven ? code : undefined;
    this.#missing = {};
    const team = this.teams.find(({ _id }) => _id === teamId);
    this.pages = existingTeamPages(this.group, team, isGiven);
    this.currentPage = 1;
  }

  setExistingTeam(team: Team): void {
    this.existingTeam = team;
    this.#missing = {};
    this.pages = existingTeamPages(this.group, team);
    this.nextPage();
  }

  /** Takes an answer into the new team's record. */
  fill(answer: Partial<NewTeam>): void {
    Object.assign(this.newTeam, answer);
    this.nextPage();
  }

  setField(field: ContactField, value: string): void {
    if (this.existingTeam) this.#missing[field] = value;
    else this.newTeam.fields = { ...this.newTeam.fields, [field]: value, [toldBy[field]]: true };
    this.nextPage();
  }

  setDeviceInfo(playerName: string): void {
    this.deviceInfo = introduceDevice(playerName);
    this.nextPage();
  }

  nextPage(): void {
    this.currentPage++;
  }

  previousPage(): void {
    // A player who shares the game has made the team: its questions are done.
    this.currentPage = this.pageName === 'share' ? 0 : this.currentPage - 1;
  }

  goToPage(name: PageName): void {
    this.currentPage = this.pages.indexOf(name);
  }

  createTeam(): Promise<void> {
    const main = this.group.groupMainMode && { currentMain: this.deviceInfo };
    return this.#playIn(makeTeam(this.group, { ...this.newTeam, ...main }));
  }

  /** Goes on with a team that was sent before the page was loaded anew. */
  goOnMaking(): void {
    const team = madeEarlier(this.group);
    if (team) void this.#playIn(team);
  }

  async #playIn(newTeam: Promise<string>): Promise<void> {
    this.processing = true;
    try {
      this.#playFor(await newTeam);
      if (this.group.lobbyGroup) {
        runInAction(() => {
          this.pages = newTeamPages(this.group);
          this.goToPage('share');
        });
        pageRouter().replace('onboarding_new' satisfies RouteName, {}, {}, sharing);
      } else this.play();
    } catch (failure) {
      tellFailure(failure);
    }
    runInAction(() => {
      this.processing = false;
    });
  }

  goOnSharing(): void {
    this.pages = ['intro', 'share'];
    this.currentPage = 1;
  }

  /** The phone has proved that it belongs to the team. */
  join(teamId: string): void {
    for (const [field, value] of Object.entries(this.#missing)) {
      setFieldForTeam(teamId, field as ContactField, value).catch(tellFailure);
    }
    this.#playFor(teamId);
    this.play();
  }

  #playFor(teamId: string): void {
    this.#forgetCode();
    clientState.set(activeTeam, teamId);
  }

  /** A team's code mustn't lead players away who look at other teams later. */
  #forgetCode(): void {
    clientState.set(accessCode, undefined);
    clientState.set(accessTeam, undefined);
  }

  /** Goes into the game, also back into it from the other teams. */
  play(): void {
    this.#forgetCode();
    begun = undefined;
    stopKeeping();
    clientState.set(unfinishedTeam, undefined);
    goTo('play.home_new', { _id: this.opened._id });
  }
}

/** The onboarding of a group: players who left its questions by a back gesture find them as they were. */
export function onboardingIn(group: Group): Onboarding {
  // The code of another team leads to that one.
  const givenTeam = clientState.get(accessTeam);
  const isOther = givenTeam && givenTeam !== begun?.existingTeam?._id;
  if (begun?.opened._id === group._id && !isOther) return begun;
  begun = new Onboarding(group);
  const current = begun;
  const unfinished = clientState.get(unfinishedTeam);
  if (currentPage().state === sharing && current.hasGame) current.goOnSharing();
  else if (unfinished?.groupId === group._id && !givenTeam) current.goOnWith(unfinished);
  current.goOnMaking();
  stopKeeping();
  stopKeeping = autorun(() => clientState.set(unfinishedTeam, current.unfinished));
  const stopListening = pageClient().onLogout(() => {
    begun = undefined;
    stopKeeping();
    stopListening();
  });
  return current;
}
