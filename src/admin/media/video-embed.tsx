/*
 * Lets the author choose a video provider and enter an address or id, with a preview of the
 * result. `VideoEmbed` supplies the row and the dialog and passes what is saved on to
 * `embedCallback`, with the language being edited at that moment. `VideoEmbedForm` keeps provider
 * and id together in one form state, and the `providers` table decides for both how text is read
 * and which preview shows.
 */
import { Alert, Input, Select, Stack, TextInput } from '@mantine/core';
import Film from 'lucide-react/icons/film';
import { observer } from 'mobx-react-lite';
import { type FormEvent, useState } from 'react';
import type { VideoEmbedProps } from '#admin/actions/media/media-forms.ts';
import { FormEnd } from '#admin/ui/form-end.tsx';
import { Markup } from '#admin/ui/markup.tsx';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { vimeo_parser, youtube_parser } from '#core/addresses.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Marked } from '#core/i18n/keys.ts';
import type { Video } from '#model/content/media.ts';
import { clientState } from '#platform/client/page.ts';
import { editingLang } from '#ui/client-state.ts';
import { EmbedVimeo, EmbedYoutube } from '#ui/video-embeds.tsx';
import { MediumOpener } from './medium-row.tsx';

type Provider = Video['videoProvider'];

/**
 * The keys are the stored values of `videoProvider`. They also fill the select and decide what
 * `isProvider` accepts, so an entry here has to match the `Video` type.
 */
const providers = {
  youtube: { name: 'YouTube', home: 'https://www.youtube.com', idIn: youtube_parser, Preview: EmbedYoutube },
  vimeo: { name: 'Vimeo', home: 'https://vimeo.com', idIn: vimeo_parser, Preview: EmbedVimeo },
};
/**
 * Narrows what the select hands over, which may be null, to a key that is sure to have an entry in
 * the table.
 */
const isProvider = (value: string | null): value is Provider => !!value && value in providers;

/** The video of an action or of a page of it, which stays with the provider. */
export const VideoEmbed = observer(({ id = '', about, readOnly, existingVideo, callbacks }: VideoEmbedProps) => (
  <MediumOpener
    medium="video"
    sign={Film}
    isStored={!!existingVideo}
    readOnly={readOnly}
    caption={i18n.__(existingVideo ? 'admin_imageupload_change_video' : 'admin_imageupload_add_video')}
    size="lg"
    onDelete={() => callbacks.deleteCallback(id)}
  >
    {isOpen => (
      <VideoEmbedForm
        about={about}
        existingVideo={existingVideo}
        readOnly={readOnly}
        isOpen={isOpen}
        save={video => callbacks.embedCallback(video, clientState.get(editingLang) ?? '')}
      />
    )}
  </MediumOpener>
));

interface VideoEmbedFormProps {
  about: string;
  existingVideo: Video | undefined;
  readOnly: boolean;
  isOpen: boolean;
  save(video: Video): void;
}

const VideoEmbedForm = observer(({ about, existingVideo, readOnly, isOpen, save }: VideoEmbedFormProps) => {
  // With no video stored, the form starts with YouTube and an empty id.
  const { videoProvider: provider = 'youtube', videoId: storedId = '' } = existingVideo ?? {};
  const form = useOfficeForm({ about, stored: { videoProvider: provider, videoId: storedId }, isBusy: false });
  const { videoProvider, videoId } = form.values;
  const [isMissing, setMissing] = useState(false);
  // Follows the provider chosen in the form, not the stored one, so that parser, preview and
  // messages change with the select at once.
  const { name, home, idIn, Preview } = providers[videoProvider];

  const choose = (provider: string | null) => {
    if (!isProvider(provider)) return;
    setMissing(false);
    // An id means nothing to another provider, so it is emptied in the same step. Choosing the
    // former provider again doesn't bring it back.
    form.setValues({ videoProvider: provider, videoId: '' });
  };
  const type = (text: string) => {
    // Where the parser finds an id, it replaces the whole address in the field. Otherwise the text
    // stays as typed, so that a bare id or a half-typed address isn't lost.
    form.setFieldValue('videoId', idIn(text) || text);
    setMissing(false);
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // The dialog stands within the form of the action, which must not be sent.
    event.stopPropagation();
    // Spaces alone count as missing. `noValidate` on the form keeps the browser from stopping an
    // empty required field, so this branch gets to show its own message.
    if (videoId.trim()) save({ videoType: 'embed', videoProvider, videoId: videoId.trim() });
    else setMissing(true);
  };

  // The preview is there only while the dialog is open, so closing it takes the player away, while
  // the 16 to 9 box keeps its place. With an empty id, a hint with a link to the provider stands
  // there instead.
  return (
    <form onSubmit={submit} noValidate>
      <Stack>
        <Select
          label={i18n.__('admin_video_embed_form_caption')}
          data={Object.entries(providers).map(([value, { name }]) => ({ value, label: name }))}
          allowDeselect={false}
          disabled={readOnly}
          value={videoProvider}
          onChange={choose}
        />
        <TextInput
          label={i18n.__('admin_video_embed_form_url')}
          placeholder={fixed.videoId}
          required
          disabled={readOnly}
          error={isMissing && i18n.__('admin_video_embed_error_text', { provider: name })}
          value={videoId}
          onChange={({ currentTarget }) => type(currentTarget.value)}
        />
        {videoId ? (
          <Input.Wrapper label={i18n.__('admin_video_embed_preview_caption')} labelElement="div">
            <div style={{ aspectRatio: '16 / 9' }}>{isOpen && <Preview id={videoId} />}</div>
          </Input.Wrapper>
        ) : (
          <Alert color="gray">
            <Markup
              text={
                // The link is part of the system's own text: its markup counts.
                i18n.__('admin_video_embed_help_text', {
                  providerlink: `<a href="${home}" target="_blank" rel="noreferrer">${name}</a>`,
                }) as Marked
              }
            />
          </Alert>
        )}
        {!readOnly && <FormEnd form={form} />}
      </Stack>
    </form>
  );
});
