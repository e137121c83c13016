import { Alert } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { publicSettings } from '#platform/shared/settings.ts';

/** Says that nobody will hear the texts, where the deployment has no service that speaks them. */
export const SpeechMissing = observer(() =>
  publicSettings().speaks ? null : <Alert color="yellow">{i18n.__('admin_tts_no_service')}</Alert>,
);
