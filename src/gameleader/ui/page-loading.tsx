import './page-loading.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { Loading } from '#ui/loading.tsx';

/** The spinner at the foot of a page whose data are on their way. */
export const PageLoading = observer(() => (
  <div className="console-loading">
    <Loading size="small" color="orange-stroke" caption={i18n.__('loading')} captionColor="" />
  </div>
));
