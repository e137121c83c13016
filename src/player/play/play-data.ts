import { makeAutoObservable } from 'mobx';
import type { PlayerTheme } from '#core/styles/theme-values.ts';
import { type Group, Groups } from '#model/places/groups.ts';
import type { Device } from '#model/play/devices.ts';
import { type Message, Messages } from '#model/play/messages.ts';
import { withPlacedTriggers } from '#model/play/placed-triggers.ts';
import { type Team, Teams } from '#model/play/teams.ts';
import { type Track, Tracks } from '#model/play/tracks.ts';
import { clientState } from '#platform/client/page.ts';
import type { Wanted } from '#platform/shared/publications.ts';
import { activeTeam } from '#ui/client-state.ts';
import { retrieveCorrectLogoUrl } from '#ui/icons.ts';
import { currentPage } from '#ui/navigation.ts';
import { ownDeviceId } from '../device.ts';
import { gameTheme, type OlderTheme, olderThemeOf } from '../game-theme.ts';
import { ownDevice } from './own-device.ts';
import type { OtherTeam, Play, UserDevice } from './play.ts';
import { playSubscriptions } from './subscriptions.ts';

/** A record that goes while its page is on the screen must not break the page: the last one stays in its place. */
function lasting<T>(find: () => T | undefined): () => T {
  let last: T | undefined;
  return () => {
    last = find() ?? last;
    if (!last) throw new Error('Play pages show when their data are here.');
    return last;
  };
}

/** The game that this phone plays, as its data arrive. */
export class PlayData implements Play {
  readonly #group = lasting(() => this.foundGroup);
  readonly #team = lasting(() => this.foundTeam);

  constructor() {
    makeAutoObservable(this);
  }

  get groupId(): string | undefined {
    return currentPage().params._id;
  }

  get foundGroup(): Group | undefined {
    return Groups.live.findOne(this.groupId);
  }

  get foundTeam(): Team | undefined {
    return Teams.live.findOne(clientState.get(activeTeam));
  }

  get device(): Device | undefined {
    return ownDevice(this.foundGroup, this.foundTeam);
  }

  get subscriptions(): Wanted[] {
    return playSubscriptions({
      groupId: this.groupId ?? null,
      teamId: clientState.get(activeTeam) ?? null,
      ...(this.foundGroup?.groupMainMode && { deviceId: ownDeviceId() ?? null }),
    });
  }

  get group(): Group {
    return this.#group();
  }

  get team(): Team {
    const team = this.#team();
    const placed = this.group.events ?? [];
    return team.events?.length && placed.length ? { ...team, events: withPlacedTriggers(team, placed) } : team;
  }

  get theme(): PlayerTheme {
    return gameTheme(this.group);
  }

  get olderTheme(): OlderTheme | undefined {
    return olderThemeOf(this.group);
  }

  get userDevice(): UserDevice {
    return this.device ?? { main: true };
  }

  get mainTrack(): Track | undefined {
    return this.userDevice.main === false ? Tracks.live.findOne({ team: this.team._id }) : undefined;
  }

  get otherTeams(): readonly OtherTeam[] {
    if (!this.team.othersVisible?.visible) return [];
    return Teams.live.find({ _id: { not: this.team._id } }).flatMap(team => {
      const lastTrack = Tracks.live.findOne({ team: team._id });
      return lastTrack ? { ...team, lastTrack } : [];
    });
  }

  get messages(): readonly Message[] {
    const { _id: teamId, groupId } = this.team;
    const received = { 'to.groupId': groupId, 'to.teamId': teamId };
    const sent = { 'from.groupId': groupId, 'from.teamId': teamId };
    return Messages.live.find({ or: [received, sent] }, { sort: { createdAt: 1 } });
  }

  get logoUrl(): string | readonly string[] {
    return retrieveCorrectLogoUrl(this.group);
  }
}
