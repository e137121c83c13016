import type { ReactNode } from 'react';
import { PlayContainer } from '#player/play/play-container.tsx';
import { PlayerFrame } from './player-frame.tsx';

/** The frame of the pages within a game. */
export const PlayFrame = ({ children }: { children: ReactNode }) => (
  <PlayerFrame>
    <PlayContainer>{children}</PlayContainer>
  </PlayerFrame>
);
