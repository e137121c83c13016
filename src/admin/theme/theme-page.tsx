/*
 * Joins the form of a theme, the editor for its interface version and a preview that follows
 * unsaved values. Stored values enter the form through valuesOf and leave it through
 * themeFromTemplate on saving. In between, the editors write to the form, and the preview is drawn
 * from what the form holds. The page shown in the preview lives in clientState, so that editors
 * and preview can both turn it, while the menu and tracking states of the older preview are kept
 * here.
 */
import './theme-page.css';
import { Button, Loader, TextInput } from '@mantine/core';
import Save from 'lucide-react/icons/save';
import Trash2 from 'lucide-react/icons/trash-2';
import { observer } from 'mobx-react-lite';
import { useEffect, useState } from 'react';
import { belowBar } from '#admin/ui/beside-bars.ts';
import { isSure } from '#admin/ui/is-sure.ts';
import { useOfficeForm } from '#admin/ui/office-form.ts';
import { Page } from '#admin/ui/page.tsx';
import { Section } from '#admin/ui/section.tsx';
import { showOwnPartition } from '#admin/ui/shown-partition.ts';
import { Unsaved } from '#admin/ui/unsaved.tsx';
import { completeTheme } from '#core/fallback-theme.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { createTheme, removeTheme, updateTheme } from '#model/office/theme-operations.ts';
import { Themes } from '#model/office/themes.ts';
import { clientState } from '#platform/client/page.ts';
import { focusFirstError } from '#ui/kit/first-error.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { useWork } from '#ui/kit/work.ts';
import { currentPage, goTo, pathTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { DeviceFrame } from './device-frame.tsx';
import { currentExamplePage, openPage } from './example-page.ts';
import { previewAfter } from './old-colours.ts';
import { OldExample } from './old-example.tsx';
import { OldThemeEditor } from './old-theme-editor.tsx';
import { showTestNotices } from './test-notices.ts';
import { ThemeEditor } from './theme-editor.tsx';
import { ThemeExample } from './theme-example.tsx';
import {
  hasLostItsLook,
  newLookOf,
  type OldColour,
  type ThemeValues,
  themeFromTemplate,
  valuesOf,
} from './theme-values.ts';

/**
 * Without a themeId this makes a new theme, with one it edits a stored one. All hooks stand before
 * the early return for a missing theme, since React needs them in the same order at every render.
 */
const ThemeCreateEdit = observer(({ themeId }: { themeId: string | undefined }) => {
  const theme = Themes.live.findOne(themeId);
  const { isBusy, run } = useWork();
  // A removal that is still on its way may be refused: until then typed values stay.
  const isMissing = !!themeId && !theme && !isBusy;
  const [showNotifications, setShowNotifications] = useState(false);
  // Holds only what the older preview needs besides its page. The page is added from clientState
  // at each use.
  const [oldPreview, setOldPreview] = useState({ isMenuOpen: false, trackingActive: true });
  const stored = valuesOf(theme);
  const form = useOfficeForm<ThemeValues>({
    about: themeId ?? 'new theme',
    stored,
    isBusy,
    isVoid: hasLostItsLook,
    validate: { name: name => !name && i18n.__('admin_theme_edit_name_error') },
  });
  // Runs once per mount, so a theme starts at the main screen and not at the page left open by the
  // one before. The void keeps the result of openPage from being taken for a cleanup function.
  useEffect(() => void openPage('main'), []);
  // Also takes care of leaving after a removal: once the work is done and the theme is gone,
  // isMissing turns true. Navigating belongs in an effect, as a render should not change the
  // route.
  useEffect(() => {
    if (isMissing) goTo('adminMain');
  }, [isMissing]);
  if (isMissing) return <Loader />;

  const save = (values: ThemeValues) =>
    run(async () => {
      const record = themeFromTemplate(values);
      // Both sets of values pass through the same conversion, so that they can be compared field
      // by field. For a theme that moves to the newer interface, the former record has no newTheme
      // and the new one does.
      if (themeId) await updateTheme(themeId, record, themeFromTemplate(form.valuesBefore()));
      // The ?? lets createTheme run only when there is no id yet, so saving a stored theme never
      // makes a second one.
      const _id = themeId ?? (await createTheme(record));
      // Comes after the awaited write, so a failed write never gets here and the typed values are
      // not marked as saved. The id goes along only for a theme that was just created.
      form.acknowledge(values, themeId ? undefined : _id);
      showNotice({ kind: 'success', message: i18n.__('admin_change_saved'), options: {} });
      // A stored theme stays where it is. A new one moves on to its own address, where the changed
      // key mounts the form afresh with the new id.
      if (themeId) return;
      showOwnPartition();
      goTo('theme.edit', { _id });
    });
  const remove = async () => {
    const what = i18n.__('admin_duplicate_what_theme');
    // Only a stored theme calls for the question, and a refusal ends here before anything is
    // removed.
    if (themeId && !(await isSure(i18n.__('admin_delete_confirmation', { what })))) return;
    await run(() => removeTheme(themeId));
  };

  const { values } = form;
  const isOld = values.uiVersion === 'old';
  const page = clientState.get(currentExamplePage);
  // Here values is still that of this render, without the new colour, so the notices get a copy in
  // which it is filled in. Picking textPositionTracking on the items page, for example, closes the
  // menu, turns tracking off and opens the main page.
  const pick = (colour: OldColour, colourClass: string) => {
    form.setFieldValue(colour, colourClass);
    showTestNotices(colour, completeTheme({ ...values, [colour]: colourClass }));
    const next = previewAfter(colour, { ...oldPreview, page });
    // The page in next is stored along with the rest but not read from here: the preview puts the
    // page of clientState over it, which is why openPage has to follow.
    setOldPreview(next);
    openPage(next.page);
  };
  // A new theme has no record to hold rights, so it can always be edited. Without the right to
  // write, the form and editors give way to a message, while the preview remains.
  const mayWrite = !theme || userHasWritePermission(theme);
  // For a theme that never had a newer look this is worked out from its older colours. The first
  // change in ThemeEditor then puts that complete look into the form.
  const newTheme = newLookOf(values);
  return (
    <Page title={i18n.__('admin_theme_edit_caption')} back={pathTo('adminMain')}>
      <div className="theme-columns">
        <div className="theme-editor">
          {mayWrite && (
            <form
              ref={belowBar}
              className="theme-head"
              noValidate
              onSubmit={form.onSubmit(save, focusFirstError(form))}
            >
              <TextInput
                aria-label={i18n.__('admin_theme_edit_name_caption')}
                placeholder={i18n.__('admin_theme_edit_name_caption')}
                required
                {...form.getInputProps('name')}
              />
              <Button type="submit" loading={isBusy} leftSection={<Save size={18} aria-hidden />}>
                {i18n.__('admin_save_button')}
              </Button>
              <Unsaved form={form} />
              <SignButton label={i18n.__('admin_delete_button')} sign={Trash2} color="red" onClick={remove} />
            </form>
          )}
          {!mayWrite && <Section title={theme.name}>{i18n.__('admin_theme_edit_no_rights')}</Section>}
          {mayWrite && isOld && <OldThemeEditor values={values} onChange={form.setValues} onPick={pick} />}
          {mayWrite && !isOld && (
            <ThemeEditor
              newTheme={newTheme}
              updateCallback={changed => form.setFieldValue('newTheme', changed)}
              showNotificationsCallback={setShowNotifications}
            />
          )}
        </div>
        <DeviceFrame>
          {isOld ? (
            <OldExample
              theme={completeTheme(values)}
              shown={{ ...oldPreview, page }}
              showMenu={isMenuOpen => setOldPreview({ ...oldPreview, isMenuOpen })}
            />
          ) : (
            <ThemeExample newTheme={newTheme} currentPage={page} showNotifications={showNotifications} />
          )}
        </DeviceFrame>
      </div>
    </Page>
  );
});

/** The page on which a theme is made and changed, beside the players' screens that wear it. */
export default observer(function ThemePage() {
  const { _id } = currentPage().params;
  // The key makes React mount the form anew when the id changes, so that typed values and preview
  // state of one theme do not carry over to another. A new theme has the empty key.
  return <ThemeCreateEdit key={_id ?? ''} themeId={_id} />;
});
