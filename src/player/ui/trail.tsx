/*
 * Draws three layered hills, a path across them and a pin at its end, coloured by the theme. The
 * path is drawn twice, whole and then as far as `walked` says.
 */
import './trail.css';
import { observer } from 'mobx-react-lite';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { useTheme } from './theme.ts';

/** A drawing at the foot of the pages before the game: a way over hills to a pin. `walked`: the part done, 0 to 1. */
export const Trail = observer(({ walked = 0 }: { walked?: number }) => {
  const theme = useTheme();
  const { backgroundColor: hills } = themeProvider.backButtonEmphasize(theme);
  const { color: way } = themeProvider.compassArrow(theme);
  // Shared by both strokes so that the walked part lies exactly on the whole way. It ends at 420
  // 74, just below the pin's tip at 420 72; move them together.
  const path = 'M40 186C110 150 150 190 210 168S270 112 330 122 400 96 420 74';
  // `pathLength="1"` makes dash lengths fractions of the way: 0.25 draws its first quarter, and
  // the gap of 2 outlasts the rest, so no second dash appears.
  return (
    <svg className="trail" viewBox="0 0 480 200" preserveAspectRatio="xMidYMax slice" aria-hidden="true">
      <g fill={hills}>
        <path opacity=".08" d="M0 96C70 52 130 60 190 92S330 40 480 88V200H0Z" />
        <path opacity=".1" d="M0 150C90 112 170 148 250 132S390 82 480 124V200H0Z" />
        <path opacity=".12" d="M0 182C120 160 220 196 320 168S430 158 480 172V200H0Z" />
      </g>
      <g fill="none" stroke={way} strokeLinecap="round" strokeWidth="5">
        <path className="ahead" d={path} />
        <path className="walked" d={path} pathLength="1" strokeDasharray={`${walked} 2`} />
      </g>
      <path
        fill={way}
        fillRule="evenodd"
        d="M420 72S402 50 402 37a18 18 0 0 1 36 0c0 13-18 35-18 35Zm0-28a7 7 0 1 0 0-14 7 7 0 0 0 0 14Z"
      />
    </svg>
  );
});
