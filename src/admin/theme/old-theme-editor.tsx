/*
 * Offers the fields of an older theme: the version of the interface, the styles of the top bar and
 * the menu, and a grid of swatches for each colour. It holds no state of its own, so the selects
 * and grids show what values says and a choice becomes visible once the caller passes new values.
 * Version and styles go out through onChange, colours through onPick.
 */
import { Alert, NativeSelect, Paper } from '@mantine/core';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import { observer } from 'mobx-react-lite';
import { i18n } from '#core/i18n/i18n.ts';
import { ColourGroups } from './colour-groups-panel.tsx';
import { type OldColourRow, oldColourGroups } from './old-colours.ts';
import { SwatchGrid } from './swatch-grid.tsx';
import type { OldColour, ThemeValues } from './theme-values.ts';

interface OldThemeEditorProps {
  values: ThemeValues;
  /**
   * Gets only the field that changed, so the receiver must merge it into the other values and not
   * replace them.
   */
  onChange(changed: Partial<ThemeValues>): void;
  /**
   * Kept apart from onChange because a picked colour does more than change a value: the page also
   * shows test notices and turns the preview to where the colour is seen.
   */
  onPick(colour: OldColour, colourClass: string): void;
}

/** Both styles of a part of the older interface. */
const styles = () => ['1', '2'].map(value => ({ value, label: `${i18n.__('admin_theme_edit_style')} ${value}` }));

/**
 * Narrows the plain string of a select to the two styles that a theme can store. '2' stays '2',
 * and anything else, an empty string included, becomes '1'.
 */
const styleNamed = (value: string) => (value === '2' ? '2' : '1');

/** Gives a theme its colours in the older player interface, or moves it to the newer one. */
export const OldThemeEditor = observer(({ values, onChange, onPick }: OldThemeEditorProps) => (
  <>
    <Alert color="yellow" icon={<TriangleAlert aria-hidden />}>
      {i18n.__('old_theme_warning')}
    </Alert>
    <Paper p="lg">
      <div className="theme-fields">
        <NativeSelect
          label={i18n.__('admin_theme_ui_version_caption')}
          value={values.uiVersion}
          onChange={({ currentTarget }) => onChange({ uiVersion: currentTarget.value === 'new' ? 'new' : 'old' })}
          data={[
            { value: 'old', label: i18n.__('admin_theme_ui_version_old') },
            { value: 'new', label: i18n.__('admin_theme_ui_version_new') },
          ]}
        />
        <NativeSelect
          label={i18n.__('admin_theme_edit_style_topbar_caption')}
          value={values.topBarStyle}
          onChange={({ currentTarget }) => onChange({ topBarStyle: styleNamed(currentTarget.value) })}
          data={styles()}
        />
        <NativeSelect
          label={i18n.__('admin_theme_edit_style_menu_caption')}
          value={values.menuStyle}
          onChange={({ currentTarget }) => onChange({ menuStyle: styleNamed(currentTarget.value) })}
          data={styles()}
        />
      </div>
    </Paper>
    <ColourGroups groups={oldColourGroups}>
      {({ colours }) => (
        <div className="swatch-rows">
          {(Object.entries(colours) as [OldColour, OldColourRow][]).map(([colour, { title }]) => (
            <SwatchGrid
              key={colour}
              title={i18n.__(title)}
              current={values[colour]}
              onPick={colourClass => onPick(colour, colourClass)}
            />
          ))}
        </div>
      )}
    </ColourGroups>
  </>
));
