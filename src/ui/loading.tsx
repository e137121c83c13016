import './loading.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';

export interface LoadingProps {
  size?: 'small' | 'large';
  /** A stroke colour class, such as "orange-stroke stroke-lighten-1". */
  color?: string;
  caption?: string;
  captionColor?: string;
}

/** The spinner of the screens outside the newer player interface. */
export const Loading = observer(({ size = 'large', color = '', caption, captionColor = 'blue-text' }: LoadingProps) => (
  <div role="status" aria-label={caption ?? i18n.__('loading')}>
    <div className={`loader ${size}`}>
      <svg viewBox="25 25 50 50" aria-hidden="true">
        <circle className={`path ${color}`} cx="50" cy="50" r="10" fill="none" strokeWidth="2" strokeMiterlimit="10" />
      </svg>
    </div>
    {caption && <p className={captionColor}>{caption}</p>}
  </div>
));
