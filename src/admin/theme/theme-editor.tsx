/*
 * Edits the fonts, map settings and colours of a theme's newer look. The look itself belongs to
 * the caller: a control builds a complete new look from the current one and hands it over through
 * updateCallback, then shows the result when it comes back as newTheme. Alongside that, openPage
 * turns the preview to a screen where the change can be seen. The one piece of state kept here is
 * whether the sample notices are switched on, which the caller is told as well.
 */
import { NativeSelect, Switch } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';
import { Section } from '#admin/ui/section.tsx';
import { i18n } from '#core/i18n/i18n.ts';
import { mapboxStyles } from '#core/styles/map-styles.ts';
import { themeColour } from '#core/styles/theme-values.ts';
import type { NewTheme } from '#core/theme.ts';
import { publicSettings } from '#platform/shared/settings.ts';
import type { ExamplePage } from '#ui/theme-preview.ts';
import { ColorPicker } from './color-picker.tsx';
import { colourGroups } from './colour-groups.ts';
import { ColourGroups } from './colour-groups-panel.tsx';
import { openPage } from './example-page.ts';
import { FontPicker } from './font-picker.tsx';

interface ThemeEditorProps {
  newTheme: NewTheme;
  /**
   * Receives the whole look and not just the changed field, so the caller can store it in place of
   * the former one.
   */
  updateCallback(newTheme: NewTheme): void;
  showNotificationsCallback(isShown: boolean): void;
}

/** The built-in styles, and then the deployment's own, also when both have the same key. */
const mapStyles = () => [...Object.entries(mapboxStyles), ...Object.entries(publicSettings().CUSTOM_MAPS ?? {})];

/** Gives a theme its look in the newer player interface. Every change shows at once in the preview. */
export const ThemeEditor = observer(({ newTheme, updateCallback, showNotificationsCallback }: ThemeEditorProps) => {
  const [showNotifications, setShowNotifications] = useState(false);
  // These defaults only fill the controls. A theme without mapOrientation shows 'north' here, but
  // the field stays absent from the theme until someone changes it, because change starts from
  // newTheme and not from these values.
  const { headerFont = 'Open Sans', textFont = 'Open Sans', mapStyle, mapOrientation = 'north' } = newTheme;
  // Fonts turn the preview to 'general' and map settings to 'main'. The colour pickers leave the
  // page out, since opening their group has already turned the preview to the page of that group.
  const change = (changed: NewTheme, page?: ExamplePage) => {
    // The changed field comes last so that it wins over the current one. The rest comes from the
    // newTheme of this render, so two changes made before the next render would both start from
    // the same look and the later one would drop the earlier.
    updateCallback({ ...newTheme, ...changed });
    if (page) openPage(page);
  };
  // Until the next render showNotifications still holds the old value, so both calls work out the
  // new one from it: with the switch off, both get true.
  const showAlerts = () => {
    setShowNotifications(!showNotifications);
    showNotificationsCallback(!showNotifications);
  };
  // The label of a colour comes from a key built out of its name, such as admin_theme_color_slider
  // for slider, so a colour added to a group needs a text under that key. The switch for the
  // notices belongs to the group of alerts alone, which is recognised by its title.
  return (
    <>
      <Section title={i18n.__('admin_theme_group_type_and_map')}>
        <div className="theme-fields">
          <FontPicker
            label={i18n.__('admin_theme_fonts_heading')}
            value={headerFont}
            onChange={family => change({ headerFont: family }, 'general')}
          />
          <FontPicker
            label={i18n.__('admin_theme_fonts_text')}
            value={textFont}
            onChange={family => change({ textFont: family }, 'general')}
          />
          <NativeSelect
            label={i18n.__('admin_theme_map_style')}
            value={mapStyle}
            onChange={({ currentTarget }) => change({ mapStyle: currentTarget.value }, 'main')}
          >
            {mapStyles().map(([key, { label }], i) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two may have the same key, and their order stays.
              <option key={i} value={key}>
                {label[i18n.getLanguage() ?? '']}
              </option>
            ))}
          </NativeSelect>
          <NativeSelect
            label={i18n.__('admin_theme_map_orientation')}
            value={mapOrientation}
            onChange={({ currentTarget }) =>
              change({ mapOrientation: currentTarget.value === 'compass' ? 'compass' : 'north' }, 'main')
            }
            data={[
              { value: 'north', label: i18n.__('admin_theme_map_orientation_north') },
              { value: 'compass', label: i18n.__('admin_theme_map_orientation_compass') },
            ]}
          />
        </div>
      </Section>
      <ColourGroups groups={colourGroups} onOpen={({ page }) => openPage(page)}>
        {({ title, colours }) => (
          <>
            {title === 'admin_theme_group_alerts' && (
              <Switch
                mb="sm"
                label={i18n.__('admin_theme_show_alerts')}
                checked={showNotifications}
                onChange={showAlerts}
              />
            )}
            <div className="color-rows">
              {colours.map(colour => (
                <ColorPicker
                  key={colour}
                  id={colour}
                  title={i18n.__(`admin_theme_color_${colour}`)}
                  color={themeColour(newTheme, colour)}
                  onChange={(id, color) => change({ [id]: color })}
                />
              ))}
            </div>
          </>
        )}
      </ColourGroups>
    </>
  );
});
