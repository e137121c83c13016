import './progress-box.css';
import { observer } from 'mobx-react-lite';
import { useEffect } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { TextKey } from '#core/i18n/keys.ts';
import { themeProvider } from '#core/styles/theme-provider.ts';
import { phone } from '#platform/client/phone/phone.ts';
import { currentPage, goTo } from '#ui/navigation.ts';
import type { ProcessingUpload } from '#ui/uploads/uploader.ts';
import { Button } from '../ui/button.tsx';
import { ask } from '../ui/dialogs.tsx';
import { SignButton } from '../ui/sign-button.tsx';
import { useTheme } from '../ui/theme.ts';
import { PhotoCapture } from './photo-capture.ts';
import { uploader } from './uploader.ts';

const captions = {
  photo: {
    uploading: 'player_assignments_photo_uploading_caption',
    waiting: 'player_assignments_photo_capture_error',
  },
  video: {
    uploading: 'player_assignments_video_uploading_caption',
    waiting: 'player_assignments_video_capture_error',
  },
} as const satisfies Record<ProcessingUpload['type'], Record<string, TextKey>>;

function captionOf({ type, processing, uploading }: ProcessingUpload): string {
  if (processing) return i18n.__('player_assignments_video_processing_caption');
  return i18n.__(captions[type][uploading ? 'uploading' : 'waiting']);
}

async function cancel(id: string): Promise<void> {
  const isSure = await ask({
    title: i18n.__('player_assignments_quick_answer_cancel'),
    text: i18n.__('player_assignments_photo_capture_cancel_description'),
    confirm: i18n.__('player_assignments_photo_capture_cancel_confirm'),
    cancel: i18n.__('player_assignments_photo_capture_cancel_decline'),
  });
  if (isSure) uploader.cancelUpload(id);
}

/** Sends the picture of a camera during which the phone had ended the app, to where it was meant to go. */
function takeUpPending(): void {
  const pending = PhotoCapture.takePending();
  if (!pending) return;
  const { question, pluginStatus, result } = pending;
  const { _id = '' } = currentPage().params;
  if (question) {
    goTo('play.assignments_new.item_new', { _id, _eventId: question.eventId }, { skipAnimation: true });
  }
  if (pluginStatus === 'OK') void PhotoCapture.successCallback(String(result), question);
  else PhotoCapture.errorCallback(result);
}

/** The progress of the photo or video that is on its way, above every page of the game. */
export const ProgressBox = observer(() => {
  const theme = useTheme();
  useEffect(() => {
    takeUpPending();
    return phone.onResume(takeUpPending);
  }, []);
  useEffect(() => {
    let shown = new AbortController();
    const goOn = () => {
      shown.abort();
      shown = new AbortController();
      if (document.visibilityState === 'visible') void uploader.resume(shown.signal);
    };
    goOn();
    document.addEventListener('visibilitychange', goOn);
    return () => {
      document.removeEventListener('visibilitychange', goOn);
      shown.abort();
    };
  }, []);

  const { processingUpload } = uploader;
  if (!processingUpload) return null;
  const { id, progress, processing, uploading } = processingUpload;
  const percentage = Math.round(progress * 100);
  const caption = captionOf(processingUpload);
  return (
    <div className="progressBox" style={themeProvider.spinner(theme)}>
      <SignButton
        icon="close"
        size={20}
        label={i18n.__('player_assignments_quick_answer_cancel')}
        className="cancel"
        onClick={() => cancel(id)}
      />
      <p role="status">{caption}</p>
      {processing || uploading ? (
        <div className="bar" role="progressbar" aria-label={caption} aria-valuenow={percentage}>
          <div style={{ ...themeProvider.background(theme), width: `${percentage}%` }} />
        </div>
      ) : (
        <Button icon="refresh" onClick={() => uploader.tryAgain()}>
          {i18n.__('page_retry_linktext')}
        </Button>
      )}
    </div>
  );
});
