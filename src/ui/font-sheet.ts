/** Asks the web-font service for fonts, once. Until they are here, and without a connection, the device's own serve. */
export function addFontSheet(query: { family: string; text?: string }): void {
  const address = `https://fonts.googleapis.com/css?${new URLSearchParams({ ...query, display: 'swap' })}`;
  const isKnown = [...document.styleSheets].some(({ href }) => href === address);
  if (isKnown || document.querySelector(`link[href="${address}"]`)) return;
  document.head.append(Object.assign(document.createElement('link'), { rel: 'stylesheet', href: address }));
}
