import './size-picker.css';
import { Button, Fieldset } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { globals } from '#core/globals.ts';
import { i18n } from '#core/i18n/i18n.ts';

interface SizePickerProps {
  sizes?: readonly { size: string; value: number }[];
  /** The chosen size in pixels; the usual one while there is none. */
  active?: number | null;
  readOnly?: boolean;
  onChange(size: number): void;
}

/** How large an icon shows on the players' map. */
export const SizePicker = observer(
  ({ sizes = globals.AVAILABLE_ICON_SIZES, active, readOnly, onChange }: SizePickerProps) => (
    <Fieldset className="size-picker" variant="unstyled" m={0} mt={6} p={0} aria-label={i18n.__('admin_icon_size')}>
      <Button.Group>
        {sizes.map(({ size, value }) => {
          const isActive = value === (active || globals.IMG_SIZE_MAX);
          return (
            <Button
              key={value}
              size="xs"
              variant={isActive ? 'filled' : 'default'}
              aria-pressed={isActive}
              disabled={readOnly}
              onClick={() => onChange(value)}
            >
              {size}
            </Button>
          );
        })}
      </Button.Group>
    </Fieldset>
  ),
);
