import { SegmentedControl } from '@mantine/core';
import { useElementSize, useViewportSize } from '@mantine/hooks';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';

/** Width and height in pixels of a style sheet. */
const devices = { phone: [375, 740], tablet: [820, 1180] } as const;

type PreviewSize = keyof typeof devices;

/** Pixels that the page needs above and below the device. */
const heightOfRest = 220;
const widthOfEdges = 16;

/** Shows its content as on a phone or a tablet, as large as there is room for. */
export const DeviceFrame = observer(({ children }: { children: ReactNode }) => {
  const [previewSize, setPreviewSize] = useState<PreviewSize>('phone');
  const room = useElementSize();
  const windowHeight = useViewportSize().height;
  const [width, height] = devices[previewSize];
  const scale = Math.min(1, (room.width - widthOfEdges) / width, Math.max(0.3, (windowHeight - heightOfRest) / height));
  return (
    <section className="theme-preview" aria-label={i18n.__('admin_theme_preview')}>
      <SegmentedControl
        aria-label={i18n.__('admin_theme_preview')}
        value={previewSize}
        onChange={setPreviewSize}
        data={[
          { value: 'phone', label: i18n.__('admin_theme_preview_phone') },
          { value: 'tablet', label: i18n.__('admin_theme_preview_tablet') },
        ]}
      />
      <div ref={room.ref} className="device-room">
        <div className="device" style={{ width: width * scale, height: height * scale }}>
          <div className="device-screen" style={{ width, height, scale }}>
            {children}
          </div>
        </div>
      </div>
    </section>
  );
});
