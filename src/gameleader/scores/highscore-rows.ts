import type { HighscoreEntry } from '#model/play/ranking.ts';

type Place = Pick<HighscoreEntry, 'teamId' | 'position'>;

export interface HighscoreRow<Entry extends Place> {
  entry: Entry;
  /** Teams that share a place share a stripe. */
  look: 'plain' | 'striped' | 'chosen';
}

/** The lines of the ranking that show: the places up to `maxCount`, and the chosen team wherever it stands. */
export function highscoreRows<Entry extends Place>(
  list: readonly Entry[],
  maxCount?: number,
  forceTeam?: string,
): HighscoreRow<Entry>[] {
  let isStriped = false;
  return list.flatMap((entry, i) => {
    const isChosen = entry.teamId === forceTeam;
    if (maxCount && entry.position > maxCount && !isChosen) return [];
    if (entry.position !== list[i - 1]?.position) isStriped = !isStriped;
    return { entry, look: isChosen ? 'chosen' : isStriped ? 'striped' : 'plain' };
  });
}
