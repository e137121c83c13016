/*
 * Copies, exports and imports game types on behalf of the menu's list. Copying and exporting ask
 * first and end quietly when the answer is no; importing starts from a file already chosen.
 * Copying and importing catch their failures and tell them in a dialog, so the buttons need no
 * handling of their own. Exporting is left to the browser, which goes to an address of the server.
 */
import * as fixed from '#core/i18n/fixed-texts.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { whyFailed } from '#core/i18n/refusals.ts';
import { uploadGame } from '#model/content/author-uploads.ts';
import { duplicateGameType, importGameType } from '#model/content/copying-operations.ts';
import { gameCount } from '#model/places/location-operations.ts';
import { pageClient } from '#platform/client/page.ts';
import { sendFile } from '#platform/client/upload.ts';
import { ask, tell, tellFailure } from '#ui/kit/dialogs.tsx';
import { showNotice } from '#ui/notices.ts';
import { isRoot } from '#ui/rights.ts';
import { chosenCustomer } from '../ui/shown-partition.ts';

/**
 * English stands in while no language is set, so the copying operation gets a language in either
 * case.
 */
const language = () => i18n.getLanguage() ?? 'en';

export async function duplicate(gameTypeId: string): Promise<void> {
  // Kept apart because the question about Locations further down uses the same two buttons.
  const buttons = { confirm: i18n.__('admin_duplicate_button'), cancel: i18n.__('admin_cancel_button') };
  const isWanted = await ask({
    title: i18n.__('admin_duplicate_confirmation_caption'),
    text: i18n.__('admin_duplicate_confirmation_text', { what: i18n.__('admin_duplicate_what_application') }),
    ...buttons,
  });
  if (!isWanted) return;
  try {
    // Root names the customer who gets the copy; anyone else leaves that argument out.
    if (isRoot()) {
      // Only Locations of the customer who gets the copy can go along.
      const hasLocations = (await gameCount(gameTypeId, chosenCustomer())).gameCount > 0;
      // The second question comes only when there is something to take along: a count of 0 gives
      // false without a dialog, a count of 3 asks. Answering no here still makes the copy, just
      // without Locations.
      const withLocations =
        hasLocations && (await ask({ title: fixed.withGames, text: fixed.withGamesQuestion, ...buttons }));
      await duplicateGameType(gameTypeId, language(), chosenCustomer(), false, withLocations);
    } else await duplicateGameType(gameTypeId, language());
    showNotice({ kind: 'success', message: i18n.__('admin_duplicate_done'), options: {} });
  } catch (error) {
    await tellFailure(error);
  }
}

export async function exportToFile(gameTypeId: string): Promise<void> {
  const isWanted = await ask({
    title: i18n.__('admin_export_confirmation_caption'),
    text: i18n.__('admin_export_confirmation_text', { what: i18n.__('admin_export_what_application') }),
    confirm: i18n.__('admin_export_button'),
    cancel: i18n.__('admin_cancel_button'),
  });
  // This only starts a navigation, so nothing here learns whether the export worked, and no notice
  // follows.
  if (isWanted) location.assign(`/admin/export/${gameTypeId}/${pageClient().userId}`);
}

export async function importFromFile(file: File | null): Promise<void> {
  // The file button gives null when no file is chosen.
  if (!file) return;
  // The browser derives this type, as a rule from the file's extension, and leaves it empty when
  // it knows none. Such a file is turned away before anything is sent.
  if (file.type !== 'application/json') {
    return tell({ kind: 'error', title: fixed.wrongFile, text: fixed.selectJson });
  }
  try {
    // The upload has to finish first, as its result is what the import works from. The import
    // answers with the files it lacks: an empty list makes a plain success, while "a.png" and
    // "b.png" make a warning that names "a.png, b.png".
    const missing = await importGameType(await sendFile(uploadGame, null, file));
    await tell({
      kind: missing.length ? 'warning' : 'success',
      title: fixed.imported,
      text: missing.length ? i18n.__('admin_import_files_missing', { files: missing.join(', ') }) : undefined,
    });
  } catch (error) {
    await tell({
      kind: 'error',
      title: fixed.importFailed,
      text: whyFailed(error),
    });
  }
}
