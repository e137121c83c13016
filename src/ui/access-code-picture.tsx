import { observer } from 'mobx-react-lite';
import { useMemo } from 'react';
import { writeLoginCode } from '#core/login-code.ts';
import { drawCode } from './drawn-code.ts';

/** The code with which phones come into a game, to be scanned. */
export const AccessCodePicture = observer(({ accessCode, size }: { accessCode: string; size: number }) => {
  const picture = useMemo(() => drawCode(writeLoginCode(accessCode), 0.5, 'medium'), [accessCode]);
  return <img src={picture} alt={accessCode} width={size} height={size} />;
});
