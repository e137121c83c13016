import './sound-player.css';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { themeColour, themeFont } from '#core/styles/theme-values.ts';
import { clockText } from '#core/time.ts';
import { Icon } from '#ui/icon.tsx';
import { useTheme } from './theme.ts';

interface SoundPlayerProps {
  streamUrl: string;
  /** How the sound plays. Without `controls` it is heard and not seen. */
  config?: { autoPlay?: boolean; loop?: boolean; controls?: boolean };
}

/** Plays one sound. Only another address brings another sound: one that plays goes on while its page changes. */
export const SoundPlayer = observer((props: SoundPlayerProps) => <Player key={props.streamUrl} {...props} />);

const Player = observer(({ streamUrl, config = { controls: true } }: SoundPlayerProps) => {
  const theme = useTheme();
  const [{ autoPlay = false, loop = false, controls = false }] = useState(config);
  const sound = useRef<HTMLAudioElement>(null);
  const [state, setState] = useState<'comes' | 'plays' | 'stands still' | 'has ended'>('comes');
  const isPlaying = state === 'plays';
  const [{ seconds, length }, setPlace] = useState({ seconds: 0, length: 0 });
  const tellPlace = () => {
    const { currentTime = 0, duration = 0 } = sound.current ?? {};
    setPlace({ seconds: currentTime, length: Number.isFinite(duration) ? duration : 0 });
  };
  // The length shows before anybody listens, when the phone has the sound already.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when it is first shown.
  useEffect(() => void tellPlace(), []);

  const play = async () => {
    const { current } = sound;
    // One that didn't come is asked for again.
    if (current?.error) current.load();
    try {
      await current?.play();
    } catch (error) {
      // Without a connection there is nothing to hear, and a page that nobody has touched may not sound: the button
      // stays for another try.
      console.warn(error);
      setState('stands still');
    }
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when it is first shown.
  useEffect(() => {
    if (autoPlay) void play();
  }, []);
  return (
    <div
      className="soundPlayer"
      // What should be heard by itself and isn't, as after a phone call, needs its button.
      hidden={!controls && !(autoPlay && state === 'stands still')}
      style={{
        backgroundColor: themeColour(theme, 'soundPlayerBackground'),
        color: themeColour(theme, 'soundPlayerText'),
        fontFamily: `${themeFont(theme, 'textFont')}, sans-serif`,
      }}
    >
      {/* biome-ignore lint/a11y/useMediaCaption: authors write what matters into the text beside it. */}
      <audio
        ref={sound}
        src={streamUrl}
        loop={loop}
        preload="metadata"
        onPlay={() => setState('plays')}
        onPause={({ currentTarget }) => setState(currentTarget.ended ? 'has ended' : 'stands still')}
        onTimeUpdate={tellPlace}
        onDurationChange={tellPlace}
      />
      <span>{clockText(seconds * 1000)}</span>
      <input
        type="range"
        aria-label={i18n.__('player_sound_position')}
        style={{ accentColor: themeColour(theme, 'soundPlayerProgress') }}
        max={length}
        step="any"
        value={seconds}
        onChange={({ currentTarget }) => {
          if (sound.current) sound.current.currentTime = Number(currentTarget.value);
        }}
      />
      <span>{clockText(length * 1000)}</span>
      <button
        type="button"
        style={{ color: themeColour(theme, 'soundPlayerButton') }}
        onClick={() => (isPlaying ? sound.current?.pause() : play())}
      >
        <Icon
          name={isPlaying ? 'pause' : 'play'}
          size={60}
          label={i18n.__(isPlaying ? 'player_sound_pause' : 'player_sound_play')}
        />
      </button>
    </div>
  );
});
