/*
 * Draws one group as a list item: its caption opens the group's form, and a row of icon buttons
 * holds the other actions. Which buttons appear depends on whether the group is archived and
 * whether an archive of its logs remains. Actions with consequences ask first and go on only after
 * a yes. Editing a game and archiving a group reach the rest of the page through one shared state,
 * gameEditModeForGroup, which the first sets to the group's id and the second clears.
 */
import { ActionIcon, Group, UnstyledButton } from '@mantine/core';
import FileText from 'lucide-react/icons/file-text';
import Images from 'lucide-react/icons/images';
import Mail from 'lucide-react/icons/mail';
import Printer from 'lucide-react/icons/printer';
import Trash from 'lucide-react/icons/trash-2';
import Wrench from 'lucide-react/icons/wrench';
import { observer } from 'mobx-react-lite';
import { isSure } from '#admin/ui/is-sure.ts';
import { UnsavedMark } from '#admin/ui/unsaved.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { sendMailWithGameDataToAll } from '#model/mails/game-mails.ts';
import type { Group as PlayedGroup } from '#model/places/groups.ts';
import { archiveGroup } from '#model/played/archiving.ts';
import { clientState } from '#platform/client/page.ts';
import { Failure } from '#platform/shared/failures.ts';
import { downloadRecords, isWanted } from '#ui/group-records.ts';
import { ask, tellFailure } from '#ui/kit/dialogs.tsx';
import { useWork } from '#ui/kit/work.ts';
import { pathTo } from '#ui/navigation.ts';
import { gameEditModeForGroup } from '../actions/editing-level.ts';
import { groupCaption } from '../locations/game-day.ts';

/**
 * Resolves in the same way after a refusal as after a download, so a caller can't tell the two
 * apart.
 */
async function askForRecords(what: 'photos' | 'logs', group: PlayedGroup): Promise<void> {
  if (await isWanted(what)) await downloadRecords(what, group);
}

/** A question with the group that it is about: the next one's buttons are near. */
const named = (group: PlayedGroup, question: string) => (
  <>
    <b>{groupCaption(group)}</b>
    <br />
    {question}
  </>
);

/**
 * Sends mail to all at once, so the question names the group. Cancelling ends it without a
 * message.
 */
async function mailResults(group: PlayedGroup): Promise<void> {
  const isSending = await ask({
    title: i18n.__('admin_rollout_groups_send_score_warning_caption'),
    text: named(group, i18n.__('admin_rollout_groups_send_score_warning_text')),
    confirm: i18n.__('admin_rollout_groups_send_score_confirm_text'),
    cancel: i18n.__('admin_cancel_button'),
  });
  // The failure is shown right here, because the button calls this function directly, outside run,
  // and nothing further up waits for the promise.
  if (isSending) await sendMailWithGameDataToAll(group._id, true).catch(tellFailure);
}

/** Brings the page back to the Location, whichever group it was editing. */
async function archive({ _id }: PlayedGroup): Promise<void> {
  // Some failures come back as a status in the answer instead of being thrown. Turning 404 and 502
  // into a Failure stops the function before it clears the edit mode, and hands the message to
  // whoever runs it.
  const { status, message } = await archiveGroup(_id);
  if (status === 404 || status === 502) throw new Failure(status, message);
  clientState.set(gameEditModeForGroup, undefined);
}

/**
 * The path takes two ids: that of the group's own game and that of the group.
 */
const print = ({ _id, game }: PlayedGroup) => window.open(pathTo('group.print', { _gameId: game._id, _groupId: _id }));

interface GroupRowProps {
  group: PlayedGroup;
  /** The page edits this group's game. */
  isEdited: boolean;
  /** Opens the group's form. */
  open(groupId: string): void;
}

/** A group with all that can be done for it. */
export const GroupRow = observer(({ group, isEdited, open }: GroupRowProps) => {
  const { isBusy, run } = useWork();
  const { _id, groupName, archived, logsArchive } = group;
  // A group that isn't archived has its records; an archived one only as long as logsArchive is
  // set. So a current group shows six buttons, an archived one with logs four, and one without
  // logs just printing and photos.
  const hasRecords = !archived || !!logsArchive;
  // The question is asked outside run, so that the delete button shows its busy state during the
  // archiving and not while the user is still deciding.
  const confirmArchiving = async () => {
    const question = i18n.__('admin_delete_confirmation', { what: i18n.__('admin_group') });
    const warning = named(group, `${question} ${i18n.__('admin_rollout_groups_archive_text')}`);
    if (await isSure(warning)) await run(() => archive(group));
  };
  // A condition that doesn't hold leaves false in the list, and the filter at the end drops it.
  // The text is also the React key of the button, so no two entries may share one. Properties such
  // as color and loading are spread onto the button as they are.
  const buttons = [
    { text: 'admin_rollout_groups_print_caption' as const, sign: Printer, onClick: () => print(group) },
    {
      text: 'admin_rollout_groups_download_photos_warning_caption' as const,
      sign: Images,
      onClick: () => askForRecords('photos', group),
    },
    hasRecords && {
      text: 'admin_rollout_groups_download_logs_warning_caption' as const,
      sign: FileText,
      onClick: () => askForRecords('logs', group),
    },
    hasRecords && {
      text: 'admin_rollout_groups_send_score_warning_caption' as const,
      sign: Mail,
      onClick: () => mailResults(group),
    },
    !archived && {
      text: 'admin_rollout_groups_edit_for_group_caption' as const,
      sign: Wrench,
      onClick: () => clientState.set(gameEditModeForGroup, _id),
    },
    !archived && {
      text: 'admin_delete_button' as const,
      sign: Trash,
      color: 'red',
      loading: isBusy,
      onClick: confirmArchiving,
    },
  ].filter(button => button !== false);

  return (
    <li className={isEdited ? 'active' : undefined} aria-current={isEdited}>
      <UnstyledButton className="group-name" onClick={() => open(_id)}>
        {groupCaption(group)}
        {archived && ` (${i18n.__('admin_rollout_groups_expired')})`}
        <UnsavedMark leadsTo={about => about === _id} />
      </UnstyledButton>
      <Group gap={2} ml={-6}>
        {buttons.map(({ text, sign: Sign, ...button }) => (
          // A Location may have hundreds of groups, and a tooltip costs more than the rest of the row.
          <ActionIcon
            key={text}
            title={i18n.__(text)}
            aria-label={`${i18n.__(text)}: ${groupName}`}
            size="md"
            {...button}
          >
            <Sign size={18} aria-hidden />
          </ActionIcon>
        ))}
      </Group>
    </li>
  );
});
