import { CloseButton, Group, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';

interface MapPopupProps {
  title: string;
  close(): void;
  children?: ReactNode;
}

/** The content of a marker's pop-up. People who open it by keyboard are in it at once, and leave it by Escape. */
export const MapPopup = observer(({ title, close, children }: MapPopupProps) => {
  const box = useRef<HTMLElement>(null);
  const id = useId();
  useEffect(() => void box.current?.focus({ preventScroll: true }), []);
  const leave = (event: KeyboardEvent) => {
    if (event.key === 'Escape') close();
  };
  return (
    <section className="map-popup" ref={box} role="dialog" aria-labelledby={id} tabIndex={-1} onKeyDown={leave}>
      <Group justify="space-between" align="start" wrap="nowrap" gap={4}>
        <Text component="h2" id={id} fw={650} lh={1.3} style={{ overflowWrap: 'anywhere' }}>
          {title}
        </Text>
        <CloseButton size="sm" aria-label={i18n.__('close')} onClick={close} />
      </Group>
      {children}
    </section>
  );
});
