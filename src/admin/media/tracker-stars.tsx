import Star from 'lucide-react/icons/star';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';

/** How well phones find a tracker. */
export const TrackerStars = observer(({ rating = 0 }: { rating?: number }) => (
  <span role="img" aria-label={i18n.__('admin_ar_quality', { rating })} className="tracker-stars">
    {[1, 2, 3].map(star => (
      <Star key={star} size={16} aria-hidden className={rating >= star ? 'lit' : undefined} />
    ))}
  </span>
));
