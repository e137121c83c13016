import './processing.css';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { Icon } from '../icon.tsx';

/** Tells that a scene is being prepared. */
export const Processing = observer(
  ({ processing }: { processing: boolean }) =>
    processing && (
      <p className="sceneProcessing" role="status">
        <Icon name="cube" />
        <span>
          {i18n.__('player_assignments_ar_loading')}
          {[1, 2, 3].map(dot => (
            <span key={dot} className="dot">
              .
            </span>
          ))}
        </span>
      </p>
    ),
);
