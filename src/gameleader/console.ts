import { makeAutoObservable } from 'mobx';
import { createContext, useContext } from 'react';
import { FALLBACK_THEME } from '#core/fallback-theme.ts';
import type { ThemeFields } from '#core/theme.ts';
import { type Group, Groups } from '#model/places/groups.ts';
import { MessageCount } from '#model/play/messages.ts';
import { eldestFirst } from '#model/play/ranking.ts';
import { type Team, Teams } from '#model/play/teams.ts';
import { theme } from '#ui/current-theme.ts';
import { type UploadNotice, uploader } from '#ui/uploads/screen-uploader.ts';
import type { ProcessingUpload } from '#ui/uploads/uploader.ts';
import { type OpenCheck, openValidations } from './checks/open-validations.ts';

const millisecondsToRead = 3500;

/**
 * What the pages of one group's console work with. All of it is observed: a page that is an `observer` shows again when
 * something changes that it read, and only then.
 */
export class Console {
  /** About the last upload, for a moment. */
  notice?: UploadNotice = undefined;
  /** Sends photos and videos; the frame shows how far they are. */
  readonly uploader = uploader(this);
  /** Where in the queue the photo or video stood that was looked at last. */
  lookedAt?: number;
  #lastGroup?: Group;

  constructor(readonly groupId: string) {
    makeAutoObservable(this, { uploader: false, lookedAt: false });
  }

  get foundGroup(): Group | undefined {
    return Groups.live.findOne(this.groupId);
  }

  /** A group that goes while its page is on the screen must not break the page. */
  get group(): Group {
    this.#lastGroup = this.foundGroup ?? this.#lastGroup;
    if (!this.#lastGroup) throw new Error('The pages of the console show when their group is here.');
    return this.#lastGroup;
  }

  /** The eldest first. They carry what every page needs; a page that shows more of them subscribes to it. */
  get teams(): readonly Team[] {
    return Teams.live.find({ groupId: this.groupId }, eldestFirst);
  }

  /** The group's own look; what it lacks is that of the fallback theme. */
  get theme(): ThemeFields {
    return { ...FALLBACK_THEME, ...theme() };
  }

  /** The answers that wait for a verdict, the oldest first. */
  get openValidations(): readonly OpenCheck[] {
    return openValidations(this.teams);
  }

  /** How many messages of the teams nobody has read. */
  get unreadMessages(): number {
    return MessageCount.live.findOne(`host-${this.groupId}`)?.count ?? 0;
  }

  /** All that waits for the game leader. */
  get openActions(): number {
    return this.openValidations.length + this.unreadMessages;
  }

  get uploading(): ProcessingUpload | undefined {
    return this.uploader.processingUpload;
  }

  cancelUpload(): void {
    this.uploader.photoUploader.abort();
  }

  showUploadNotification(notice: UploadNotice | undefined): void {
    this.notice = notice;
    if (notice) setTimeout(() => this.showUploadNotification(undefined), millisecondsToRead);
  }
}

export const ConsoleContext = createContext<Console | undefined>(undefined);

export function useConsole(): Console {
  const console = useContext(ConsoleContext);
  if (!console) throw new Error('This component belongs on a page of the console.');
  return console;
}
