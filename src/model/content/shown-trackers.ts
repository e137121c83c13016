import { isRecord } from '#platform/shared/filters.ts';
import type { Action } from './actions.ts';
import type { ArOverlay } from './media.ts';

/** The trackers that an action shows: overlays stand alone or by language, for the whole action or on a page of it. */
export const shownTrackers = ({ genericProperties }: Pick<Action, 'genericProperties'>): ArOverlay[] =>
  [genericProperties, ...(genericProperties.pages ?? [])]
    .flatMap(({ ar }): unknown[] => [ar, ...Object.values(ar || {})])
    .filter((overlay): overlay is ArOverlay => isRecord(overlay) && !!overlay.arItemId);
