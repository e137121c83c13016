import './timer-clock.css';
import { observer } from 'mobx-react-lite';
import { contrast } from '#core/colours.ts';
import { type PlayerTheme, themeColour, themeFont } from '#core/styles/theme-values.ts';
import type { NewThemeColour } from '#core/theme.ts';

export type ClockKind = 'map' | 'marker' | 'trigger';

interface Look {
  arc: NewThemeColour;
  arcOpacity?: number;
  track: NewThemeColour;
  trackOpacity?: number;
  text: NewThemeColour;
  /** Sizes for texts of at most two characters, of at most five, and longer ones. */
  textSizes: readonly [string, string, string];
  /** The ring's width, in hundredths of the clock's: half of that fills the whole disc. */
  stroke: number;
  disc?: NewThemeColour;
  /** The width of texts that are too long for their size. */
  textRoom?: number;
}

const thinRing = { textSizes: ['20px', '20px', '17px'], stroke: 10 } as const;

const looks: Record<ClockKind | 'page', Look> = {
  map: { ...thinRing, arc: 'background', track: 'mapButtonLabel', text: 'mapButtonLabel' },
  marker: {
    arc: 'secondaryButton',
    arcOpacity: 0.85,
    track: 'secondaryButton',
    trackOpacity: 0.5,
    text: 'secondaryButtonLabel',
    textSizes: ['22pt', '18pt', '14pt'],
    stroke: 50,
  },
  trigger: {
    arc: 'primaryButtonLabel',
    track: 'primaryButton',
    text: 'primaryButtonLabel',
    textSizes: ['30pt', '28pt', '24pt'],
    stroke: 10,
    disc: 'secondaryButton',
    textRoom: 74,
  },
  page: { ...thinRing, arc: 'background', track: 'mapButton', text: 'assignmentBoxText' },
};

interface TimerClockProps {
  /** The filled part of the ring, of `duration`. */
  value: number;
  duration: number;
  text: string;
  type?: ClockKind;
  theme: PlayerTheme;
}

/** A ring that fills or empties around a short text: every countdown of the players. */
export const TimerClock = observer(({ value, duration, text, type, theme }: TimerClockProps) => {
  const look = looks[type ?? 'page'];
  const [arc, track] = [themeColour(theme, look.arc), themeColour(theme, look.track)];
  // Some themes give ring and track the same colour: then the track steps back.
  const trackOpacity = look.trackOpacity ?? (contrast(arc, track) < 1.5 ? 0.3 : 1);
  // A timer without a set length has nothing to be measured against: its ring stays full.
  const filled = duration > 0 ? Math.min(1, Math.max(0, value / duration)) : 1;
  const ring = { cx: 50, cy: 50, r: 50 - look.stroke / 2, fill: 'none', strokeWidth: look.stroke };
  const [short, middle, long] = look.textSizes;
  return (
    // A browser that translates the page would put elements into the drawing that don't show there.
    <span translate="no" style={{ display: 'contents' }}>
      <svg className="countdown" viewBox="0 0 100 100" role="timer" aria-label={text}>
        {look.disc && <circle cx="50" cy="50" r="50" fill={themeColour(theme, look.disc)} />}
        <circle {...ring} stroke={track} strokeOpacity={trackOpacity} />
        <circle
          {...ring}
          stroke={arc}
          strokeOpacity={look.arcOpacity}
          strokeLinecap="butt"
          pathLength="1"
          strokeDasharray={`${filled} 1`}
          transform="rotate(-90 50 50)"
        />
        <text
          x="50"
          y="50"
          textAnchor="middle"
          dominantBaseline="central"
          textLength={text.length > 2 ? look.textRoom : undefined}
          lengthAdjust="spacingAndGlyphs"
          fill={themeColour(theme, look.text)}
          style={{
            fontFamily: `${themeFont(theme, 'textFont')}, sans-serif`,
            fontSize: text.length <= 2 ? short : text.length <= 5 ? middle : long,
          }}
        >
          {text}
        </text>
      </svg>
    </span>
  );
});
