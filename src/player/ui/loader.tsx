import './loader.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { LatePart } from '#ui/late-part.tsx';
import { useTheme } from './theme.ts';

/** The spinner in the middle of the screen. Before a theme has come it is plain. */
export const Loader = observer(({ caption }: { caption?: string }) => {
  const theme = useTheme();
  return (
    <div
      className="loaderBox"
      style={theme ? themeProvider.spinner(theme) : undefined}
      role="status"
      aria-label={caption ?? i18n.__('loading')}
    >
      <div className="lds-ring">
        {[1, 2, 3, 4].map(ring => (
          <div key={ring} style={theme ? themeProvider.spinnerRing(theme) : undefined} />
        ))}
      </div>
      {caption && (
        <div className="caption" style={theme ? themeProvider.spinnerCaption(theme) : undefined}>
          {caption}
        </div>
      )}
      <LatePart />
    </div>
  );
});
