import { Progress } from '@mantine/core';
import { observer } from 'mobx-react-lite';

/** How much of a file has been sent, from 0 to 1; nothing while none is on its way. */
export const SendingProgress = observer(
  ({ progress }: { progress: number | undefined }) =>
    progress !== undefined && <Progress value={Math.round(progress * 100)} transitionDuration={300} />,
);
