import { type ComponentType, type LazyExoticComponent, lazy } from 'react';
import { textsReady } from '#core/i18n/i18n.ts';
import { loadPatiently } from '#ui/load-patiently.ts';
import type { PageEntry } from './pages.ts';

const loaded = new Map<PageEntry, LazyExoticComponent<ComponentType>>();
const nothing = async () => ({ default: () => null });

/** The component of a page: the same one each time, so that what it shows lives on between routes that share it. */
export function componentOf(entry: PageEntry): LazyExoticComponent<ComponentType> {
  const known = loaded.get(entry);
  if (known) return known;
  const component = lazy(async () => {
    try {
      const [page] = await Promise.all([loadPatiently(entry.load ?? nothing), textsReady(...(entry.texts ?? []))]);
      return page;
    } catch (error) {
      // The next try begins anew.
      loaded.delete(entry);
      throw error;
    }
  });
  loaded.set(entry, component);
  return component;
}
