import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';

/** The game's logo, large. Where the group has one too, a tap shows the other. */
export const EntryLogo = observer(({ urls }: { urls: readonly string[] }) => {
  const [index, setIndex] = useState(0);
  const url = urls[index] ?? urls[0];
  if (!url) return null;
  return (
    <button
      type="button"
      className="entryLogo"
      aria-label={fixed.logo}
      style={{ backgroundImage: `url(${JSON.stringify(url)})` }}
      onClick={() => setIndex(index < urls.length - 1 ? index + 1 : 0)}
    />
  );
});
