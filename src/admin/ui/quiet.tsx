import { Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import type { ReactNode } from 'react';

/** A hint, or a word in place of an empty list, in quiet letters. */
export const Quiet = observer(({ children }: { children: ReactNode }) => (
  <Text fz="sm" c="dimmed">
    {children}
  </Text>
));
