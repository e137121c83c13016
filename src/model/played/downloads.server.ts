import type { Readable } from 'node:stream';
import { makeZip } from 'client-zip';
import { i18n } from '#core/i18n/i18n.ts';
import { digestOf } from '#platform/server/accounts/logins.ts';
import { type RouteAnswer, type RouteRequest, route } from '#platform/server/http.ts';
import { log } from '#platform/server/log.ts';
import { outsidePartitions } from '#platform/server/partitions-and-locks.ts';
import { serverRunning } from '#platform/server/running.ts';
import { isKey } from '#platform/server/storage/file-storage.ts';
import { storage } from '#platform/server/storage/storage.ts';
import { reaches, refuseUnless } from '../access.ts';
import { type Group, Groups } from '../places/groups.ts';
import { sentUploads } from '../play/sent-uploads.server.ts';
import { Teams } from '../play/teams.ts';
import { type Upload, Uploads } from '../play/uploads.ts';
import { storageFolders } from '../storage-folders.ts';
import { folderNames } from './folder-names.ts';
import { playedRecords } from './played-records.server.ts';
import { recordsWorkbook } from './records-workbook.server.ts';

/** The group, for people who may see all of it and for those whose link holds its token. */
async function groupToDownload({ params, query, user }: RouteRequest): Promise<Group> {
  const group = await Groups.findOne(params.groupId ?? '');
  const { token = '' } = query;
  // Digests are compared, so that the time for it tells nothing of the token.
  const isInvited = !!group?.logToken && digestOf(token) === digestOf(group.logToken);
  const isAllowed = isInvited || reaches(await user(), group, 'root', 'admin', 'gameleader');
  refuseUnless(!!group && isAllowed, 403, 'Please sign in as somebody who may see what was played in this group.');
  return group;
}

/** Answers a download, whichever customer somebody with a link is signed in at. */
const download = (path: string, answer: (group: Group, request: RouteRequest) => Promise<RouteAnswer>) =>
  route('GET', path, request => outsidePartitions(async () => answer(await groupToDownload(request), request)));

const folders = [storageFolders.photos, storageFolders.videos];

/** The key of an upload's file. A client said where it lies: only such folders hold photos and videos. */
const keyOf = ({ fileInfo: { path = '' } }: Upload): string | undefined =>
  isKey(path) && folders.some(folder => path.startsWith(folder)) ? path : undefined;

const onlyNames = { fields: ['teamName'] } as const;

download('/admin/zip/:groupId', async ({ _id: groupId, groupName }, { user }) => {
  const named = await Teams.find({ groupId }, onlyNames);
  const ofLeaders = i18n.__('gameleader_menu_caption', {}, (await user())?.adminLanguage);
  const [leaders = '', ...folders] = folderNames([ofLeaders, ...named.map(({ teamName }) => teamName)]);
  const teams = new Map(named.map(({ _id }, i) => [_id, folders[i]]));
  const filesIn = (folderOf: (upload: Upload) => string | undefined, uploads: readonly Upload[]) =>
    uploads.flatMap(upload => {
      const key = keyOf(upload);
      const name = `${folderOf(upload) ?? '_'}/${key?.slice(key.lastIndexOf('/') + 1)}`;
      return key ? [[name, { key, lastModified: upload.created }] as const] : [];
    });
  const { byTeams, byLeaders } = await sentUploads({ groupId });
  // A photo that a game leader sent to many teams has a record for each, and one name.
  const files = new Map([...filesIn(({ teamId }) => teams.get(teamId), byTeams), ...filesIn(() => leaders, byLeaders)]);
  refuseUnless(files.size > 0, 404, 'No photos or videos were sent in this group.');
  return { type: 'application/zip', fileName: `${groupName}.zip`, body: zipped(files) };
});

type Files = ReadonlyMap<string, { key: string; lastModified: number }>;

/** The archive as it is sent: each file is opened when the one before it has left. */
async function* zipped(files: Files): AsyncGenerator<Uint8Array> {
  const stored = storage();
  let open: Readable | undefined;
  async function* entries() {
    for (const [name, { key, lastModified }] of files) {
      open = await stored.read(key);
      if (open) yield { name, lastModified, input: open };
      else log('A file is missing in the storage', { file: key });
    }
  }
  try {
    yield* makeZip(entries());
  } finally {
    // The receiver may have gone in the middle of a video.
    open?.destroy();
  }
}

download('/admin/logs/:groupId', async (group, { user, headers }) => {
  const { _id: groupId, groupName } = group;
  const site = serverRunning().server.settings.public.SERVER_URL || `http://${headers.host}`;
  const [teams, uploads] = [await Teams.find({ groupId }, onlyNames), await Uploads.find({ groupId })];
  const played = { group, teams, uploads, site, ...(await playedRecords(group)) };
  return {
    type: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    fileName: `${groupName}.xlsx`,
    body: recordsWorkbook(played, (await user())?.adminLanguage),
  };
});
