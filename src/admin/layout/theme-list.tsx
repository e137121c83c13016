/*
 * Shows the live themes sorted by name, under a link for a new one, with a button on each row that
 * makes a copy. A theme the user may not write is marked with a lock but can still be opened and
 * copied. While there are old themes, a further button sets themesRevealClosed to false;
 * OldThemesNotice watches that same state and opens again, so nothing is called directly.
 */
import { Anchor, UnstyledButton } from '@mantine/core';
import Copy from 'lucide-react/icons/copy';
import Plus from 'lucide-react/icons/plus';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { duplicateTheme } from '#model/office/theme-operations.ts';
import { type Theme, Themes } from '#model/office/themes.ts';
import { clientState } from '#platform/client/page.ts';
import { ask, tellFailure } from '#ui/kit/dialogs.tsx';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { LongList } from '#ui/long-list.tsx';
import { pathTo } from '#ui/navigation.ts';
import { showNotice } from '#ui/notices.ts';
import { userHasWritePermission } from '#ui/rights.ts';
import { TrovelUtils } from '#ui/trovel-utils.ts';
import { entryHeight, MenuEntry } from './menu-entry.tsx';
import { themesRevealClosed } from './old-themes-notice.tsx';

/**
 * The row's button does not wait for this, so a failed copy is caught and told here. Unlike the
 * copying of game types, it names no customer, not even for root, and asks a single question.
 */
async function duplicate(themeId: string): Promise<void> {
  const isWanted = await ask({
    title: i18n.__('admin_duplicate_confirmation_caption'),
    text: i18n.__('admin_duplicate_confirmation_text', { what: i18n.__('admin_duplicate_what_theme') }),
    confirm: i18n.__('admin_duplicate_button'),
    cancel: i18n.__('admin_cancel_button'),
  });
  // A refusal ends here, before anything is sent and without a notice.
  if (!isWanted) return;
  try {
    // The interface language goes along, with English when none is set.
    await duplicateTheme(themeId, i18n.getLanguage() ?? 'en');
    // Only the notice is given here. The list is drawn from Themes.live, so the copy appears once
    // it is among those records.
    showNotice({ kind: 'success', message: i18n.__('admin_duplicate_done'), options: {} });
  } catch (error) {
    await tellFailure(error);
  }
}

/**
 * A theme may lack a name; the fallback gives sorting, the list and the row a string to work with.
 */
const nameOf = ({ name }: Theme) => name ?? '';

/** The themes of the customer that is being looked at. */
export const ThemeList = observer(() => (
  <>
    <div className="office-menu-actions">
      <Anchor href={pathTo('theme.create')}>
        <Plus size={16} aria-hidden /> {i18n.__('admin_nav_themes_new')}
      </Anchor>
      {TrovelUtils.getOldThemes().length > 0 && (
        <UnstyledButton className="themesMigrate" onClick={() => clientState.set(themesRevealClosed, false)}>
          <TriangleAlert size={16} aria-hidden /> {i18n.__('admin_nav_themes_migrate')}
        </UnstyledButton>
      )}
    </div>
    <ul>
      <LongList of="list" records={sortedByText(Themes.live.find(), nameOf)} rowHeight={entryHeight} textOf={nameOf}>
        {(theme: Theme) => (
          <MenuEntry
            href={pathTo('theme.edit', { _id: theme._id })}
            name={nameOf(theme)}
            isLocked={!userHasWritePermission(theme)}
          >
            <SignButton
              label={i18n.__('admin_nav_themes_duplicate')}
              sign={Copy}
              onClick={() => duplicate(theme._id)}
            />
          </MenuEntry>
        )}
      </LongList>
    </ul>
  </>
));
