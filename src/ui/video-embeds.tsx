/** The hosts whose videos authors may show, with the address of their embedded players. */
const players: Readonly<Record<string, (id: string) => string>> = {
  youtube: id => `https://www.youtube.com/embed/${encodeURIComponent(id)}?rel=0&showinfo=0`,
  vimeo: id => `https://player.vimeo.com/video/${encodeURIComponent(id)}?color=ffffff&title=0&byline=0&portrait=0`,
};

/** The address of a video's embedded player; nothing for a host that isn't known. */
export const embeddedVideo = (provider: string, id: string): string | undefined =>
  Object.hasOwn(players, provider) ? players[provider]?.(id) : undefined;
