import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { writeLoginCode } from '#core/login-code.ts';
import type { Group } from '#model/places/groups.ts';
import { drawCode } from './drawn-code.ts';
import { useAccessLink, useLobbyLink } from './player-links.ts';

interface PictureProps {
  /** The code that players would type instead. */
  code: string;
  size: number;
}

const Picture = observer(({ text, code, size }: PictureProps & { text: string }) => {
  const picture = useMemo(() => drawCode(text, 0.5, 'medium'), [text]);
  return <img src={picture} alt={code} width={size} height={size} />;
});

const LobbyPicture = observer((props: PictureProps) => <Picture {...props} text={useLobbyLink(props.code)} />);

/** The code with which phones come into a game, to be scanned. Games that visitors start have no access code. */
export const AccessCodePicture = observer(({ group, size }: { group: Group; size: number }) => {
  const { lobbyGroup, groupName, groupAccessCode } = group;
  if (lobbyGroup) return <LobbyPicture code={groupName} size={size} />;
  return <Picture text={writeLoginCode(groupAccessCode)} code={groupAccessCode} size={size} />;
});

interface LinkPictureProps {
  accessCode: string;
  /** Says with what the code is scanned. */
  name: string;
  size: number;
}

/** The address that opens a game, for phones without the app: their own camera reads it. */
export const AccessLinkPicture = observer(({ accessCode, name, size }: LinkPictureProps) => (
  <Picture text={useAccessLink(accessCode)} code={name} size={size} />
));
