/*
 * Lists the trackers as a grid of thumbnails, from which one can be added, enlarged or deleted.
 * The list comes from the live collection, so the page keeps no copy of its own, just which dialog
 * is open and the id of the enlarged tracker. Trackers that lack a compiled image target bring up
 * a button that converts them all in one go. Converting and deleting each have their own useWork,
 * so the button shows only the progress of the conversion.
 */
import './ar-items-overview.css';
import { Alert, Button, Image, Modal, Text } from '@mantine/core';
import CircleHelp from 'lucide-react/icons/circle-help';
import Plus from 'lucide-react/icons/plus';
import ScanLine from 'lucide-react/icons/scan-line';
import Trash from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { KeptDialog } from '#admin/ui/kept-dialog.tsx';
import { Markup } from '#admin/ui/markup.tsx';
import { Page } from '#admin/ui/page.tsx';
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { removeARItem, updateARItemMindFile } from '#model/office/tracker-operations.ts';
import { type ARItem, ARItems } from '#model/office/trackers.ts';
import { ask } from '#ui/kit/dialogs.tsx';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useWork } from '#ui/kit/work.ts';
import { pathTo } from '#ui/navigation.ts';
import { ARAddItem } from './ar-add-item.tsx';
import { compileTracker } from './image-target-compiler.ts';
import { TrackerStars } from './tracker-stars.tsx';

/** Gives trackers without an image target one. A picture that can't be read stops none of the others. */
async function convert(trackers: readonly ARItem[]): Promise<void> {
  // Collected instead of thrown at once, so that the loop reaches every tracker.
  const failures: string[] = [];
  for (const { _id, name, trackerImage } of trackers) {
    try {
      // Given an address instead of a file, compileTracker downloads the stored picture first.
      // Trackers are handled one after another, so only one picture is compiled at a time.
      const { mindFileUrl, rating, width, height } = await compileTracker(trackerImage, _id);
      // The measured size is stored along with the file; testCodeOf passes both on to phones.
      await updateARItemMindFile(_id, mindFileUrl, rating, width, height);
    } catch (error) {
      failures.push(i18n.__('admin_ar_convert_failed', { name, reason: whyFailed(error) }));
    }
  }
  // One line per failed tracker. With five trackers of which two fail, three are stored and the
  // error has two lines; a further click takes on only the two that still lack a file.
  if (failures.length) throw new Error(failures.join('\n'));
}

/** The pictures that phones recognise, to place others on top of them. */
const ARItemsOverview = observer(() => {
  const [isAdding, setAdding] = useState(false);
  // Holds an id rather than the tracker, so the dialog shows the live record and closes by itself
  // when that record is gone.
  const [shown, setShown] = useState<string>();
  const conversion = useWork();
  const removal = useWork();
  const trackers = ARItems.live.find({}, { sort: { createdAt: -1 } });
  // The missing file alone decides, not the status: trackers that the grid leaves out as FAILED
  // are converted as well.
  const older = trackers.filter(({ mindFileUrl }) => !mindFileUrl);
  const selected = trackers.find(({ _id }) => _id === shown);

  const remove = async (trackerId: string) => {
    const isWanted = await ask({
      kind: 'warning',
      title: i18n.__('admin_ar_delete_confirmation_caption'),
      text: i18n.__('admin_ar_delete_confirmation_message'),
      confirm: i18n.__('admin_delete_button'),
      cancel: i18n.__('admin_cancel_button'),
    });
    // The question is asked outside run, so that the removal counts as work only once it is
    // confirmed.
    if (isWanted) await removal.run(() => removeARItem(trackerId));
  };

  return (
    <Page
      title={fixed.trackers}
      back={pathTo('adminMain')}
      actions={
        older.length > 0 && (
          <Button variant="default" loading={conversion.isBusy} onClick={() => conversion.run(() => convert(older))}>
            {fixed.convertTrackers}
          </Button>
        )
      }
    >
      <Alert color="gray" icon={<CircleHelp aria-hidden />} title={i18n.__('admin_ar_overview_help_caption')}>
        <Markup text={i18n.__('admin_ar_overview_help_body')} />
      </Alert>
      <ul className="tracker-grid">
        <li className="empty">
          <button type="button" onClick={() => setAdding(true)}>
            <Plus size={32} aria-hidden />
            {fixed.addTracker}
          </button>
        </li>
        {trackers
          .filter(({ status }) => status !== 'FAILED')
          .map(({ _id, name, status, rating, trackerThumb, trackerImage }) => (
            <li key={_id} className={status === 'PENDING' ? 'pending' : undefined}>
              <button type="button" aria-label={name} onClick={() => setShown(_id)}>
                <img src={trackerThumb ?? trackerImage} alt="" loading="lazy" />
              </button>
              <Text fw={600} truncate title={name}>
                {name}
              </Text>
              <TrackerStars rating={rating} />
              <SignButton
                label={`${i18n.__('admin_delete_button')}: ${name}`}
                sign={Trash}
                color="red"
                onClick={() => remove(_id)}
              />
            </li>
          ))}
        {[1, 2].map(place => (
          <li key={place} className="empty place" aria-hidden>
            <ScanLine size={32} />
          </li>
        ))}
      </ul>
      <KeptDialog title={fixed.tracker} isOpen={isAdding} close={() => setAdding(false)}>
        <ARAddItem close={() => setAdding(false)} />
      </KeptDialog>
      <Modal opened={!!selected} onClose={() => setShown(undefined)} size="lg" title={selected?.name}>
        <Image src={selected?.trackerImage} alt={selected?.name} fit="contain" mah="70vh" />
      </Modal>
    </Page>
  );
});
export default ARItemsOverview;
