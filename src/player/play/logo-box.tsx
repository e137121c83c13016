import './logo-box.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { usePlay } from './play.ts';

/** The game's logo in its corner. Where the group has one too, a tap shows the other. */
export const LogoBox = observer(() => {
  const { logoUrl, theme } = usePlay();
  const urls = typeof logoUrl === 'string' ? [logoUrl] : logoUrl;
  const [index, setIndex] = useState(0);
  const url = urls[index] ?? urls[0];
  const [loaded, setLoaded] = useState<string>();

  useEffect(() => {
    if (!url) return;
    const picture = new Image();
    picture.onload = () => setLoaded(url);
    picture.src = url;
    return () => {
      picture.onload = null;
    };
  }, [url]);

  if (!url || !loaded) return null;
  return (
    <button
      type="button"
      className="logoBox round"
      style={themeProvider.logoBox(theme)}
      aria-label={fixed.logo}
      onClick={() => setIndex(index < urls.length - 1 ? index + 1 : 0)}
    >
      <span className="logo" style={{ backgroundImage: `url(${JSON.stringify(loaded)})` }} />
    </button>
  );
});
