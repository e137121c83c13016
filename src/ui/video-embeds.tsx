import './video-embeds.css';
import { faSquareVimeo, faSquareYoutube } from '@fortawesome/free-brands-svg-icons';
import { observer } from 'mobx-react-lite';
import { type IframeHTMLAttributes, useEffect } from 'react';
import { phone } from '#platform/client/phone/phone.ts';

/**
 * The hosts whose videos authors may show: the addresses of their embedded players, and where a video opens by itself.
 * YouTube's player refuses to run outside a page.
 */
const hosts = {
  youtube: {
    player: (id: string) => `https://www.youtube.com/embed/${encodeURIComponent(id)}?rel=0&showinfo=0`,
    page: (id: string) => `https://www.youtube.com/watch?v=${encodeURIComponent(id)}`,
  },
  vimeo: { player: vimeoPlayer, page: vimeoPlayer },
};

/** The id of an unlisted video is followed by its key. */
function vimeoPlayer(video: string): string {
  const [id = '', key] = video.split('/');
  const address = `https://player.vimeo.com/video/${encodeURIComponent(id)}?color=ffffff&title=0&byline=0&portrait=0`;
  return key ? `${address}&h=${encodeURIComponent(key)}` : address;
}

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

type FrameProps = { provider: Provider; video: string } & IframeHTMLAttributes<HTMLIFrameElement>;

/** The host's player. It plays only where it hears which site shows it. */
const VideoFrame = observer(({ provider, video, ...frame }: FrameProps) => (
  <iframe
    title={logos[provider].name}
    {...frame}
    className="video-frame"
    src={hosts[provider].player(video)}
    referrerPolicy="strict-origin-when-cross-origin"
  />
));

/** The video of YouTube or Vimeo in the editors, where authors may look at it on the whole screen. */
export const EmbedYoutube = observer(({ id }: { id: string }) => (
  <VideoFrame provider="youtube" video={id} allow="fullscreen" />
));
export const EmbedVimeo = observer(({ id }: { id: string }) => (
  <VideoFrame provider="vimeo" video={id} allow="fullscreen" />
));

/** A video for players. It stays in its place: the page around it is their game. */
export const VideoPlayer = observer(({ provider, id }: { provider: string; id: string }) => {
  // The back button would leave the assignment, though people mean the video.
  useEffect(() => {
    return phone.onBack(() => {});
  }, []);
  if (!isProvider(provider)) return null;
  return (
    <div className="video-player">
      <VideoFrame
        id={provider === 'vimeo' ? `vimeoPlayer-${id}` : undefined}
        provider={provider}
        video={id}
        title="Video"
        sandbox="allow-scripts allow-same-origin"
      />
      {phone.isApp && phone.system === 'Android' && (
        <button type="button" className="video-outside" onClick={() => phone.openOutside(hosts[provider].page(id))}>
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
