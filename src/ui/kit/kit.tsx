import '@mantine/core/styles.layer.css';
import './kit.css';
import { MantineProvider } from '@mantine/core';
import type { ReactNode } from 'react';
import { Dialogs } from './dialogs.tsx';
import { look } from './look.ts';

/** Gives the screens within their look and their dialogs. */
export const Kit = ({ children }: { children: ReactNode }) => (
  <MantineProvider theme={look}>
    {children}
    <Dialogs />
  </MantineProvider>
);
