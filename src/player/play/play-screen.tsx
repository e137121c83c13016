import './play-screen.css';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';
import { currentPage } from '#core/navigation.ts';
import { ConnectionError } from '#ui/connection-error.tsx';
import { ContentBox } from './content-box.tsx';

/** The map under everything, the controls around it, and the route's page in one of the two boxes over it. */
export const PlayScreen = observer(({ children }: { children: ReactNode }) => {
  const { name, query } = currentPage();
  const box = { route: name, page: children, isStill: query.skipAnimation === 'true' };
  return (
    <div className="playScreen">
      <ConnectionError />
      <ContentBox placement="upper" {...box} isSmall />
      <ContentBox placement="lower" {...box} />
    </div>
  );
});
