import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { clientState } from '#platform/client/page.ts';
import { phone } from '#platform/client/phone/phone.ts';
import type { Question } from '#ui/uploads/sending.ts';
import { noVideo } from '../client-state.ts';
import { Button } from '../ui/button.tsx';
import { FileButton } from '../ui/file-button.tsx';
import { PhotoCapture } from '../uploads/photo-capture.ts';
import { questionOf } from '../uploads/questions.ts';
import { uploader } from '../uploads/uploader.ts';
import { VideoCapture } from '../uploads/video-capture.ts';
import type { AnswerFormProps } from './answer-form.tsx';

/** Lets one photo or video leave at a time, and the next one only if that did not arrive, or for another question. */
function useOneAnswer({ assignment, disabled, draft }: AnswerFormProps) {
  const question = questionOf(assignment);
  const [answered, setAnswered] = useState<string>();
  return {
    disabled: disabled || answered === draft.name || uploader.isAnswering(question.eventId),
    async answer(send: (question: Question) => Promise<boolean>): Promise<void> {
      setAnswered(draft.name);
      if (!(await send(question))) setAnswered(undefined);
    },
  };
}

/** An answer by photo: from the phone's camera, or chosen among those that are there. */
export const PhotoQuestion = observer((props: AnswerFormProps) => {
  const { disabled, answer } = useOneAnswer(props);
  const chooses = props.assignment.userAction.sourceType === 'gallery';
  const choiceText = i18n.__('player_assignments_photo_select_buttontext');
  if (!phone.isApp) {
    return (
      <FileButton
        icon="camera"
        label={choiceText}
        name="picture"
        accept="image/*"
        disabled={disabled}
        onChoose={file => answer(question => uploader.startPhotoUpload(file, question))}
      />
    );
  }
  return (
    <Button
      icon="camera"
      disabled={disabled}
      onClick={() => answer(question => PhotoCapture.takePhoto(chooses ? 'gallery' : 'camera', question))}
    >
      {chooses ? choiceText : i18n.__('player_assignments_photo_capture_buttontext')}
    </Button>
  );
});

/** An answer by video; by photo on phones that can't hand over their videos. */
export const VideoQuestion = observer((props: AnswerFormProps) => {
  const { disabled, answer } = useOneAnswer(props);
  const { duration: seconds, highQuality } = props.assignment.userAction;
  const text = i18n.__('player_assignments_video_capture_buttontext');
  if (clientState.get(noVideo)) return <PhotoQuestion {...props} />;
  return phone.isApp ? (
    <Button
      icon="camera"
      disabled={disabled}
      onClick={() => answer(question => VideoCapture.recordVideo(question, { seconds, highQuality }))}
    >
      {text}
    </Button>
  ) : (
    <FileButton
      icon="camera"
      label={text}
      name="video"
      accept="video/*"
      disabled={disabled}
      onChoose={file => answer(question => uploader.startVideoUpload(file, question))}
    />
  );
});
