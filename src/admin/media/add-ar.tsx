/*
 * Lets an author add, change or delete an overlay picture, which lies either on a tracker or at a
 * place in the world. The opener shows what is stored and holds the form, with a phone test beside
 * it once an overlay exists. The fields start from existingAR, yet a save is for one language,
 * which may have an overlay of its own. A save settles the tracker first, then uploads a new
 * picture if there is one, lets overlayOf merge both with the earlier overlay and passes the
 * result to changeCallback.
 */
import { Box, Flex, Select } from '@mantine/core';
import ScanLine from 'lucide-react/icons/scan-line';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import type { AddARProps } from '#admin/actions/media/media-forms.ts';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import type { Texts } from '#core/languages.ts';
import { uploadARImage } from '#model/content/author-uploads.ts';
import type { ArOverlay } from '#model/content/media.ts';
import { ARItems } from '#model/office/trackers.ts';
import { overlayOf } from './ar-overlay.ts';
import { ArTest } from './ar-test.tsx';
import { MediumOpener } from './medium-row.tsx';
import { SceneForm } from './scene-form.tsx';
import { useSending } from './sending.ts';

/** The picture that players see through their camera. */
export const AddAR = observer((props: AddARProps) => {
  const { id = '', readOnly, existingAR, callbacks } = props;
  const isStored = !!existingAR?.augmentationUrl;
  return (
    <MediumOpener
      medium="ar"
      sign={ScanLine}
      isStored={isStored}
      picture={existingAR?.augmentationUrl}
      readOnly={readOnly}
      size={isStored ? 'xl' : undefined}
      caption={i18n.__(isStored ? 'admin_change_ar_caption' : 'admin_add_ar_caption')}
      onDelete={() => callbacks.deleteCallback(id)}
    >
      {() => (
        <Flex gap="xl" direction={{ base: 'column', sm: 'row' }}>
          <Box flex={1}>
            <AddARForm {...props} />
          </Box>
          {existingAR && (
            <Box w={{ sm: 320 }}>
              <ArTest ar={existingAR} />
            </Box>
          )}
        </Flex>
      )}
    </MediumOpener>
  );
});

/** The customer's trackers, and those of stored overlays: a game that the operator shares may show one of the operator's. */
function offeredTrackers(overlays: readonly (ArOverlay | undefined)[]): { _id: string; name: string }[] {
  // A Map keeps the order of insertion, so the customer's trackers come first, sorted by name, and
  // those known only from overlays follow.
  const known = new Map(ARItems.live.find({}, { sort: { name: 1 } }).map(({ _id, name }) => [_id, { _id, name }]));
  for (const { arItemId: _id, arItemName: name = '' } of overlays.flatMap(one => one ?? [])) {
    // Overlays without a tracker have no id and are skipped. A tracker that is already listed
    // keeps its present name, not the one copied into the overlay.
    if (_id && !known.has(_id)) known.set(_id, { _id, name });
  }
  return [...known.values()];
}

const AddARForm = observer(({ about, readOnly, overlays, existingAR, arButton, callbacks }: AddARProps) => {
  const { send, progress } = useSending(uploadARImage);
  const trackers = offeredTrackers(Object.values(overlays));
  const { arItemId = null } = existingAR ?? {};
  const stored = { isOnTracker: !!arItemId, trackerId: arItemId };
  const form = useOfficeForm<{ isOnTracker: boolean; trackerId: string | null }>({ about, stored, isBusy: false });
  const { isOnTracker, trackerId } = form.values;
  // Set by a save that found no tracker. The field also checks its present choice, so the error
  // disappears as soon as an offered tracker is picked.
  const [isMissing, setMissing] = useState(false);

  const save = async (picture: File | undefined, language: string, button: Texts) => {
    // The fields show what the language has that is edited now: another one keeps its own, unless they were changed.
    const own = overlays[language] ?? overlays[''];
    // Example: the fields show tracker A, and the language being saved has B. Untouched fields
    // keep B; after a change, the fields' choice replaces it. A language without any overlay takes
    // the fields too.
    const isKept = own && !form.isUnsaved;
    const [isTracked, wanted] = isKept ? [!!own.arItemId, own.arItemId] : [isOnTracker, trackerId];
    // A kept overlay finds its tracker here, because offeredTrackers adds those of all overlays.
    // Only a choice from the fields can come up empty.
    const tracker = trackers.find(({ _id }) => _id === wanted);
    setMissing(isTracked && !tracker);
    // Stops before the upload, so that no picture is sent for an overlay that can't be made.
    if (isTracked && !tracker) return;
    const uploaded = picture && (await send(picture, { type: 'overlayImage' }));
    const overlay = overlayOf(isTracked ? tracker : undefined, uploaded, own);
    // Without a new picture overlayOf reuses the earlier address. It gives nothing when there is
    // neither, and then there is nothing to hand over.
    if (overlay) callbacks.changeCallback(overlay, language, button);
  };

  return (
    <SceneForm
      kind="ar"
      about={`${about} button`}
      readOnly={readOnly}
      pictureLabel={i18n.__(isOnTracker ? 'admin_ar_overlay_image_label' : 'admin_ar_geo_image_label')}
      pictures={Object.fromEntries(Object.entries(overlays).map(([code, one]) => [code, one?.augmentationUrl]))}
      others={form}
      storedButton={arButton}
      progress={progress}
      save={save}
    >
      <Select
        label={i18n.__('admin_ar_type_caption')}
        required
        disabled={readOnly}
        allowDeselect={false}
        data={[
          { value: 'geo', label: fixed.geoAr },
          { value: 'image-tracking', label: fixed.imageAr },
        ]}
        value={isOnTracker ? 'image-tracking' : 'geo'}
        onChange={kind => {
          const first = kind === 'image-tracking' ? (trackers[0]?._id ?? null) : null;
          // The stored tracker stays in the values even for the other kind, so switching away and
          // back restores exactly what was stored. Without a stored one, the first offered tracker
          // is preselected, or null if there are none.
          form.setValues({ isOnTracker: kind === 'image-tracking', trackerId: arItemId ?? first });
        }}
      />
      {isOnTracker && (
        <Select
          label={i18n.__('admin_ar_tracker_label')}
          required
          disabled={readOnly}
          allowDeselect={false}
          searchable={trackers.length > 10}
          data={trackers.map(({ _id, name }) => ({ value: _id, label: name }))}
          {...form.getInputProps('trackerId')}
          error={isMissing && !trackers.some(({ _id }) => _id === trackerId) && i18n.__('admin_ar_tracker_select')}
        />
      )}
    </SceneForm>
  );
});
