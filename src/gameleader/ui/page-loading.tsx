import './page-loading.css';
import { i18n } from '#core/i18n/i18n.ts';
import { Loading } from '#ui/loading.tsx';

/** At the foot of a page that waits for something. */
export const PageLoading = () => (
  <div className="console-loading">
    <Loading size="small" color="orange-stroke" caption={i18n.__('loading')} captionColor="" />
  </div>
);
