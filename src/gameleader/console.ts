import { makeAutoObservable } from 'mobx';
import { createContext, useContext } from 'react';
import { completeTheme } from '#core/fallback-theme.ts';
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
 * The data of one group's console. All of it is observed: a page that is an `observer` shows again when something
 * changes that it read, and only then.
 */
export class Console {
  /** The notice about the last upload, which shows for a moment. */
  notice?: UploadNotice = undefined;
  /** Sends photos and videos; the frame shows how far they are. */
  readonly uploader = uploader(this);
  /** The place in the queue of the photo or video that was looked at last. */
  lookedAt?: number;
  #lastGroup?: Group;

  constructor(readonly groupId: string) {
    makeAutoObservable(this, { uploader: false, lookedAt: false });
  }

  get foundGroup(): Group | undefined {
    return Groups.live.findOne(this.groupId);
  }

  /** The group. One that goes while its page is on the screen must not break the page. */
  get group(): Group {
    this.#lastGroup = this.foundGroup ?? this.#lastGroup;
    if (!this.#lastGroup) throw new Error('The pages of the console show when their group is here.');
    return this.#lastGroup;
  }

  /** The teams, the eldest first. They carry the fields that every page needs; some pages subscribe to more. */
  get teams(): readonly Team[] {
    return Teams.live.find({ groupId: this.groupId }, eldestFirst);
  }

  /** The group's own look; a field that it lacks comes from the fallback theme. */
  get theme(): ThemeFields {
    return completeTheme(theme());
  }

  /** The answers that wait for a verdict, the oldest first. */
  get openValidations(): readonly OpenCheck[] {
    return openValidations(this.teams);
  }

  /** The number of the teams' messages that nobody has read. */
  get unreadMessages(): number {
    return MessageCount.live.findOne(`host-${this.groupId}`)?.count ?? 0;
  }

  /** The number of answers and messages that wait for the game leader. */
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
