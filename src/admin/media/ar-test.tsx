/*
 * Draws a code that a phone scans to try out a stored overlay, and lists the steps for it.
 * Pressing the button sets isOn, which starts an effect: it looks up the tracker's file if the
 * overlay has one, builds the text with testCodeOf and draws it. Until a code is there the button
 * stays, loading; if none can be made, a notice appears below it.
 */
import { Alert, Button, Image, List, Stack } from '@mantine/core';
import Smartphone from 'lucide-react/icons/smartphone';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { Markup } from '#admin/ui/markup.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import type { ArOverlay } from '#model/content/media.ts';
import { getMindFileUrlForId } from '#model/office/tracker-operations.ts';
import { drawCode } from '#ui/drawn-code.ts';
import { getCustomAppKey } from '#ui/edition.ts';
import { useEditionSetting } from '#ui/edition-setting.ts';
import { pathTo } from '#ui/navigation.ts';
import { testCodeOf } from './ar-overlay.ts';

/** A code with which a phone tries the stored overlay out, before anybody plays. */
export const ArTest = observer(({ ar }: { ar: ArOverlay }) => {
  const [isOn, setOn] = useState(false);
  const [isUntestable, setUntestable] = useState(false);
  const [code, setCode] = useState<string>();
  // The host stands in until the app's name has loaded, and stays if loading fails.
  const [appName, setAppName] = useState(location.host);
  useEffect(() => {
    getCustomAppKey('appName').then(
      name => setAppName(String(name)),
      () => {},
    );
  }, []);
  useEffect(() => {
    if (!isOn) return;
    // A lookup may answer after the overlay has changed or the component is gone. The cleanup
    // clears this flag, so that a late answer can't replace a newer code.
    let isCurrent = true;
    const show = (found: string | undefined) => {
      if (!isCurrent) return;
      setCode(found && drawCode(found, 0.6));
      setUntestable(!found);
      // Switching off after a failure ends the loading state and lets the button be pressed again.
      setOn(!!found);
    };
    // Only an overlay on a tracker needs a lookup; one in the world holds all that its code needs.
    if (ar.arItemId) {
      getMindFileUrlForId(ar.arItemId).then(
        tracker => show(testCodeOf(ar, tracker)),
        () => show(undefined),
      );
    } else show(testCodeOf(ar, undefined));
    return () => {
      isCurrent = false;
    };
  }, [isOn, ar]);

  // Hooks must run in the same order on every render, so this one stands before the early return.
  const hasApp = !!useEditionSetting('appStore');

  if (!isOn || !code) {
    return (
      <Stack gap="xs" align="start">
        <Button
          variant="light"
          size="xs"
          leftSection={<Smartphone size={16} aria-hidden />}
          loading={isOn}
          onClick={() => setOn(true)}
        >
          {i18n.__('admin_ar_test_button')}
        </Button>
        {isUntestable && <Alert color="gray">{i18n.__('admin_ar_test_missing')}</Alert>}
      </Stack>
    );
  }
  // The login screen has a scanner in the phone's app alone.
  const begin = hasApp ? i18n.markup('admin_ar_test_instruction_step1', { appName }) : i18n.__('admin_ar_test_no_app');
  // On a tracker, the steps also name the picture to point the phone at and link to the overview
  // where it is found.
  const steps = ar.arItemId
    ? [
        i18n.markup('admin_ar_test_instruction_step2', {
          arTrackerName: ar.arItemName ?? '',
          arItemsPath: pathTo('ar.items.overview'),
        }),
        i18n.__('admin_ar_test_instruction_step3'),
      ]
    : [i18n.__('admin_ar_test_instruction_geo')];
  return (
    <Stack gap="xs">
      <Image src={code} alt={i18n.__('admin_ar_test_button')} />
      <List type="ordered" size="sm">
        {[begin, ...steps].map((step, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a step is its place.
          <List.Item key={i}>
            <Markup text={step} />
          </List.Item>
        ))}
      </List>
    </Stack>
  );
});
