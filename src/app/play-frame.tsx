import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { PlayContainer } from '#player/play/play-container.tsx';
import { PlayerFrame } from './player-frame.tsx';

/** The frame of the pages within a game. */
export const PlayFrame = observer(({ children }: { children: ReactNode }) => (
  <PlayerFrame>
    <PlayContainer>{children}</PlayContainer>
  </PlayerFrame>
));
