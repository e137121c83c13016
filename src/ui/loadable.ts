import { type ComponentType, lazy } from 'react';
import { loadPatiently } from './load-patiently.ts';

type Loaded<Props> = { default: ComponentType<Props> };

const insist = <Props>(load: () => Promise<Loaded<Props>>): Promise<Loaded<Props>> =>
  loadPatiently(load).catch(() => insist(load));

/** A component that comes when the line allows it: what surrounds it never fails for it. */
export const loadable = <Props>(load: () => Promise<Loaded<Props>>) => lazy(() => insist(load));
