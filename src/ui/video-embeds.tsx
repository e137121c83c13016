import './video-embeds.css';
import { faSquareVimeo, faSquareYoutube } from '@fortawesome/free-brands-svg-icons';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { phone } from '#platform/client/phone/phone.ts';

/** The hosts whose videos authors may show, with the addresses of their embedded players. */
const hosts = {
  youtube: (id: string) => `https://www.youtube.com/embed/${encodeURIComponent(id)}?rel=0&showinfo=0`,
  vimeo: (id: string) =>
    `https://player.vimeo.com/video/${encodeURIComponent(id)}?color=ffffff&title=0&byline=0&portrait=0`,
};

type Provider = keyof typeof hosts;

const logos = {
  youtube: { name: 'YouTube', drawing: faSquareYoutube },
  vimeo: { name: 'Vimeo', drawing: faSquareVimeo },
} satisfies Record<Provider, unknown>;

const Logo = observer(({ provider }: { provider: Provider }) => {
  const { name, drawing } = logos[provider];
  const [width, height, , , path] = drawing.icon;
  return (
    <svg viewBox={`0 0 ${width} ${height}`} height="30" fill="currentColor" role="img" aria-label={name}>
      <path d={String(path)} />
    </svg>
  );
});

const isProvider = (provider: string): provider is Provider => Object.hasOwn(hosts, provider);

/** The video of YouTube or Vimeo in the editors, where authors may look at it on the whole screen. */
export const EmbedYoutube = observer(({ id }: { id: string }) => (
  <iframe className="video-frame" title="YouTube" src={hosts.youtube(id)} allow="fullscreen" />
));
export const EmbedVimeo = observer(({ id }: { id: string }) => (
  <iframe className="video-frame" title="Vimeo" src={hosts.vimeo(id)} allow="fullscreen" />
));

/** A video for players. It stays in its place: the page around it is their game. */
export const VideoPlayer = observer(({ provider, id }: { provider: string; id: string }) => {
  // The back button would leave the assignment, though people mean the video.
  useEffect(() => {
    return phone.onBack(() => {});
  }, []);
  if (!isProvider(provider)) return null;
  const address = hosts[provider](id);
  return (
    <div className="video-player">
      <iframe
        id={provider === 'vimeo' ? `vimeoPlayer-${id}` : undefined}
        className="video-frame"
        title="Video"
        src={address}
        sandbox="allow-scripts allow-same-origin"
      />
      {phone.isApp && phone.system === 'Android' && (
        <button type="button" className="video-outside" onClick={() => phone.openOutside(address)}>
          <Logo provider={provider} />
        </button>
      )}
    </div>
  );
});

export interface EmbeddedVideo {
  videoProvider?: string;
  videoId?: string;
}

/** The video of an action, in a box of its shape. */
export const FrontEndVideoEmbed = observer(({ video }: { video?: EmbeddedVideo | null }) =>
  video ? (
    <div className="vidEmbedContainer">
      <VideoPlayer provider={video.videoProvider ?? ''} id={video.videoId ?? ''} />
    </div>
  ) : null,
);
