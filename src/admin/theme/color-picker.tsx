import { ColorInput, ColorPicker as Picker, Popover } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useId, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';

interface ColorPickerProps {
  /** Names the colour in each change. */
  id: string;
  title: string;
  /** Any colour text of a style sheet. */
  color: string;
  /** Told of every colour on the way, as an rgba() text. */
  onChange(id: string, color: string): void;
}

/** A colour with its name. A click on it opens the picker. */
export const ColorPicker = observer(({ id, title, color, onChange }: ColorPickerProps) => {
  const popoverId = useId();
  const [isOpen, setOpen] = useState(false);
  const [typed, setTyped] = useState<string>();
  const pick = (picked: string) => onChange(id, picked);
  return (
    <div className="color-row">
      <label htmlFor={popoverId}>{title}</label>
      {/* A layer over the page takes the click that closes the picker, so that it does nothing else. */}
      <Popover
        id={popoverId}
        opened={isOpen}
        onChange={setOpen}
        position="bottom-end"
        trapFocus
        withOverlay
        overlayProps={{ backgroundOpacity: 0 }}
      >
        <Popover.Target>
          <button type="button" className="color-swatch" onClick={() => setOpen(!isOpen)}>
            <span style={{ backgroundColor: color }} />
          </button>
        </Popover.Target>
        <Popover.Dropdown>
          <Picker
            format="rgba"
            value={color}
            onChange={pick}
            saturationLabel={i18n.__('admin_theme_pick_saturation')}
            hueLabel={i18n.__('admin_theme_pick_hue')}
            alphaLabel={i18n.__('admin_theme_pick_alpha')}
          />
          <ColorInput
            mt="sm"
            format="rgba"
            withPicker={false}
            aria-label={i18n.__('admin_theme_pick_text')}
            value={typed ?? color}
            onChange={setTyped}
            onChangeEnd={pick}
            onBlur={() => setTyped(undefined)}
          />
        </Popover.Dropdown>
      </Popover>
    </div>
  );
});
