/*
 * Checks the path of a theme from storage through the form and back, the test for outdated drafts,
 * and where the older preview turns after a pick. It also holds the lists of colours in the
 * editors against the fields of a theme.
 */
import { expect, test } from 'vitest';
import { completeTheme, FALLBACK_THEME } from '#core/fallback-theme.ts';
import type { ThemeFields } from '#core/theme.ts';
import { colourGroups } from './colour-groups.ts';
import { noticesFor, oldColourGroups, previewAfter } from './old-colours.ts';
import { hasLostItsLook, type OldColour, themeFromTemplate, valuesOf } from './theme-values.ts';

/**
 * A sparse record on purpose. It lacks most colours, isPublic, user and menuBadge are not fields
 * of the form, and 'grey darken-5' has no swatch, as the shades on offer end at darken-4.
 */
const older: Partial<ThemeFields> = {
  name: 'Bay',
  isPublic: true,
  user: 'owner',
  topBar: 'grey darken-4',
  textItem: 'grey darken-5',
  menuBadge: 'red accent-4',
};

test('the form sends what it holds, gaps included, and leaves the rest of a theme alone', () => {
  // A colour that the theme lacks comes back as an empty string, as text does here, and is sent
  // that way.
  const sent = themeFromTemplate(valuesOf(older));
  expect(sent).toMatchObject({ name: 'Bay', uiVersion: 'old', menuStyle: '1', textItem: 'grey darken-5', text: '' });
  for (const field of ['isPublic', 'user', 'menuBadge', 'newTheme']) expect(sent).not.toHaveProperty(field);
});

test('an older theme takes its colours along when it moves to the newer interface', () => {
  // There is no newTheme in these values, so themeFromTemplate has it built from the older
  // colours, which are sent along unchanged.
  const moved = themeFromTemplate({ ...valuesOf(older), uiVersion: 'new' });
  expect(moved).toMatchObject({
    topBar: 'grey darken-4',
    newTheme: { background: '#212121', headerFont: 'Open Sans' },
  });
  // White would stand for a colour that it never had, and players would type white on white.
  expect(moved.newTheme).not.toHaveProperty('inputFieldText');
  // completeTheme keeps the colour that is set and fills the empty one from the fallback.
  const complete = completeTheme(valuesOf(older));
  expect([complete.topBar, complete.chatInput]).toEqual([older.topBar, FALLBACK_THEME.chatInput]);
});

test('a draft without the newer look that its theme has is no work of an author’s', () => {
  const moved = { ...valuesOf(older), uiVersion: 'new' } as const;
  const saved = valuesOf(themeFromTemplate(moved));
  // Only the first case meets all three conditions: new version, no look typed, a look before. The
  // second had no look before, and the third still has its own.
  expect(hasLostItsLook({ typed: moved, before: saved })).toBe(true);
  expect(hasLostItsLook({ typed: moved, before: valuesOf(older) })).toBe(false);
  expect(hasLostItsLook({ typed: { ...saved, name: 'Cove' }, before: saved })).toBe(false);
});

test('every colour can be chosen, at one place', () => {
  // Taking out the fields that are not colours leaves the colours as the rest. A new field of
  // another kind must be named here too, or the comparison fails.
  const { name, uiVersion, topBarStyle, menuStyle, newTheme, ...colours } = valuesOf(undefined);
  const { mapStyle, headerFont, textFont, ...newColours } = newTheme ?? {};
  // Sorting makes the order of groups irrelevant but keeps duplicates, so a colour listed in two
  // groups fails as surely as one that is left out.
  expect(colourGroups.flatMap(group => group.colours).sort()).toEqual(Object.keys(newColours).sort());
  expect(oldColourGroups.flatMap(group => Object.keys(group.colours)).sort()).toEqual(Object.keys(colours).sort());
});

/**
 * Starts with the menu open and tracking active, so that closing the one or switching off the
 * other shows up as a change.
 */
const onItems = { page: 'items', isMenuOpen: true, trackingActive: true } as const;
// A row names only what differs from the start. The empty object for menuHover means that the open
// menu and the page stay as they are.
test.each<[OldColour, Partial<ReturnType<typeof previewAfter>>]>([
  ['topBar', {}],
  ['menuHover', {}],
  ['chatInput', { page: 'chat', isMenuOpen: false }],
  ['buttonPrimary', { page: 'main', isMenuOpen: false }],
  ['textPositionTracking', { page: 'main', isMenuOpen: false, trackingActive: false }],
  ['textAlertLink', { page: 'main', isMenuOpen: false }],
])('picking %s turns the older preview to where it shows', (colour, change) => {
  expect(previewAfter(colour, onItems)).toEqual({ ...onItems, ...change });
});

test('main buttons stay on the page that has them, and texts of notices show on all of these', () => {
  // From the items page a pick of buttonPrimary leads to main, but the general page is kept for
  // the text of these buttons.
  expect(previewAfter('textButtonPrimary', { ...onItems, page: 'general' }).page).toBe('general');
  expect(previewAfter('menuBackground', { ...onItems, isMenuOpen: false }).isMenuOpen).toBe(true);
  expect(noticesFor('textAlert')).toEqual(['alertError', 'alertWarning', 'alertSuccess', 'alert']);
  expect(noticesFor('text')).toEqual([]);
});
