import { mediaObjTranslate } from '#core/languages.ts';
import { Messages } from './messages.ts';
import { type Upload, Uploads } from './uploads.ts';

/** The photos and videos of a group or a team, the newest first. Those of game leaders are meant for chats alone. */
export async function sentUploads(
  sent: Pick<Upload, 'groupId'> & Partial<Pick<Upload, 'teamId'>>,
): Promise<{ byTeams: Upload[]; byLeaders: Upload[] }> {
  const uploads = await Uploads.find({ ...sent, isMissing: { not: true } }, { sort: { created: -1 } });
  const isUnsaid = uploads.some(({ byLeader }) => byLeader === undefined);
  const inChats = isUnsaid ? await photosOfLeaders(sent.groupId) : undefined;
  const isLeaders = ({ byLeader, fileInfo }: Upload) => byLeader ?? !!inChats?.has(fileInfo.url);
  return { byTeams: uploads.filter(upload => !isLeaders(upload)), byLeaders: uploads.filter(isLeaders) };
}

/** The addresses of the pictures that game leaders wrote into chats: uploads of earlier versions don't say whose they are. */
async function photosOfLeaders(groupId: string): Promise<Set<string | undefined>> {
  const written = { 'to.groupId': groupId, from: 'host', image: { not: null } } as const;
  const pictures = await Messages.find(written, { fields: ['image'] });
  return new Set(pictures.flatMap(({ image }) => mediaObjTranslate(image)?.url ?? []));
}
