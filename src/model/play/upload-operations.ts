import { z } from 'zod';
import { told } from '#core/i18n/refusals.ts';
import { orNothing, text } from '#platform/shared/arguments.ts';
import { serverNow } from '#platform/shared/clock.ts';
import { operation } from '#platform/shared/operation.ts';
import { serverWork } from '#platform/shared/server-work.ts';
import { actsFor, reaches, refuseUnless, requireGroup, teamOfGroup } from '../access.ts';
import type { FileInfo } from '../content/media.ts';
import { Uploads, uploadId } from './uploads.ts';

const link = text(0, 2000).optional();
const file = z.object({ subDirectory: link, path: link, baseUrl: link, url: link });

/** Gives the record of a file that lies among the group's uploads, with the addresses that it has there. */
export const storedFile = serverWork<[sent: FileInfo, groupId: string, teamId: string], FileInfo>('storedFile');

/** Registers a photo or video that has been sent to the storage. */
export const insertUpload = operation(
  'insertUpload',
  [orNothing(file), orNothing(text(0, 64)), orNothing(text(0, 64))],
  async (call, sent, groupId, teamId) => {
    refuseUnless(!!sent && !!groupId && !!teamId, 403, 'Invalid request');
    const refusal = [403, 'insertUpload - Unauthorized'] as const;
    const group = await requireGroup(call, groupId, ['group', 'gameleader'], ...refusal);
    const team = await teamOfGroup(groupId, teamId);
    refuseUnless(!!team && (await actsFor(call, group, team)), ...refusal);
    refuseUnless(!group.archived, 410, told('gameleader_group_over'));
    const fileInfo = (await storedFile(sent, groupId, teamId)) ?? sent;
    const _id = uploadId(teamId, fileInfo.path ?? '');
    if (await Uploads.findOne(_id)) return { _id, image: fileInfo };
    const now = serverNow();
    const byLeader = reaches(await call.user(), group, 'gameleader');
    const record = { _id, fileInfo, groupId, teamId, byLeader, created: now, lastUpdated: now };
    // A game leader of another partition sends it to where the team's phones see it.
    await Uploads.insert({ ...record, ...(group._groupId && { _groupId: group._groupId }) });
    return { _id, image: fileInfo };
  },
);
