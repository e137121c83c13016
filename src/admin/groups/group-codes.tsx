/*
 * Shows the ways into a group: pictures to scan, and read-only fields from which codes and links
 * can be copied. A lobby group gets a short version, another group the full set with a download of
 * its logins. The address of that download is built by a function of its own, because the group
 * form needs it too, for a whole batch at once.
 */
import { Anchor, Group, TextInput } from '@mantine/core';
import Download from 'lucide-react/icons/download';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import type { Group as PlayedGroup } from '#model/places/groups.ts';
import { AccessCodePicture, AccessLinkPicture } from '#ui/access-code-picture.tsx';
import { LocalSite } from '#ui/kit/local-site.tsx';
import { useAccessLink } from '#ui/player-links.ts';

/** The address at which the server hands out the logins of these groups. */
export const loginsAddress = (groupIds: readonly string[]): string => `/admin/csv/${groupIds.join(',')}`;

interface CodeProps {
  label: string;
  /**
   * May be false, so that a caller can write a condition followed by the text.
   */
  description?: string | false;
  /**
   * Code turns undefined into an empty string, which keeps the input controlled while a code is
   * absent.
   */
  value: string | undefined;
  className?: string;
}

/**
 * Focus selects the whole value, so that it can be copied at once. The label, description and
 * class name pass through unchanged.
 */
const Code = observer(({ value = '', ...field }: CodeProps) => (
  <TextInput
    {...field}
    value={value}
    readOnly
    size="xs"
    descriptionProps={{ fz: 'xs' }}
    onFocus={event => event.currentTarget.select()}
  />
));

/** The codes and links of a group: to be read out, copied or scanned. */
export const GroupCodes = observer(({ group }: { group: PlayedGroup }) => {
  const { _id, groupName, groupAccessCode, groupHostCode, groupGameCode, groupIsTest, lobbyGroup } = group;
  // Stands before the return for lobby groups, which don't use it, because hooks must run in the
  // same order at each render.
  const address = useAccessLink(groupAccessCode);
  const byCamera = i18n.__('admin_rollout_group_by_camera');
  // For a lobby the group's name serves as the code; the host code, the game code, the link and
  // the logins are left out.
  if (lobbyGroup) {
    return (
      <Group wrap="nowrap" align="start" className="group-codes">
        <AccessCodePicture group={group} size={148} />
        <div>
          <Code label={i18n.__('login_lobby_code')} value={groupName} />
          <LocalSite className="wide" />
        </div>
      </Group>
    );
  }
  return (
    <Group align="start" className="group-codes">
      <figure>
        <AccessCodePicture group={group} size={128} />
        <figcaption>{i18n.__('admin_rollout_group_in_app')}</figcaption>
      </figure>
      <figure>
        <AccessLinkPicture accessCode={groupAccessCode} name={byCamera} size={128} />
        <figcaption>{byCamera}</figcaption>
      </figure>
      <div>
        <Code label={i18n.__('admin_rollout_group_access_code_caption')} value={groupAccessCode} />
        <Code label={i18n.__('admin_rollout_group_host_access_code_caption')} value={groupHostCode} />
        <Code label={i18n.__('admin_rollout_group_username_caption')} value={groupName} />
        <Code label={i18n.__('admin_rollout_group_code_caption')} value={groupGameCode} />
        <Code
          className="wide"
          label={i18n.__('admin_rollout_group_address_caption')}
          description={groupIsTest && i18n.__('admin_rollout_group_address_private')}
          value={address}
        />
        <LocalSite className="wide" />
        <Anchor href={loginsAddress([_id])} download fz="sm" className="wide">
          <Download size={14} aria-hidden /> {i18n.__('admin_rollout_group_credentials_label')}
        </Anchor>
      </div>
    </Group>
  );
});
