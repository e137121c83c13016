import type { Marker, MarkerOptions, PopupOptions } from 'maplibre-gl';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { createPortal, flushSync } from 'react-dom';
import type { Position } from '#core/geometry.ts';
import { useMap } from './map-view.tsx';

/** A tap on the map or on the marker closes it again. */
const popupOptions: PopupOptions = {
  offset: 25,
  closeButton: false,
  focusAfterOpen: false,
  maxWidth: 'var(--popup-width, 230px)',
  // On a narrow screen there is room above or below the marker, never beside it.
  padding: { top: 0, bottom: 10_000, left: 0, right: 0 },
};

/** Pixels by which each arrow key moves a marker. */
const steps: Readonly<Record<string, [x: number, y: number]>> = {
  ArrowLeft: [-10, 0],
  ArrowRight: [10, 0],
  ArrowUp: [0, -10],
  ArrowDown: [0, 10],
};

/** Milliseconds after the last key, until the marker counts as left there. */
const millisecondsToDrop = 1000;

interface MapMarkerProps extends Pick<MarkerOptions, 'offset' | 'pitchAlignment' | 'rotationAlignment'> {
  at: Position;
  /** Degrees. */
  rotation?: number;
  className?: string;
  /** The marker's name, for people who can't see it; a mere sign needs none. */
  label?: string;
  onDragStart?(): void;
  /** Lets people move the marker, and tells where they leave it. */
  onDrop?(at: Position): void;
  /** Opens at a tap on the marker. One given as a function is there only while it is open, and can close itself. */
  popup?: ReactNode | ((close: () => void) => ReactNode);
  /** Which side of the pop-up is at the marker; without it, the one with room. */
  popupAnchor?: PopupOptions['anchor'];
  onOpen?(): void;
  /** Makes the marker a button. */
  onPress?(): void;
  children: ReactNode;
}

/** A marker with its middle at a place of the map. */
export const MapMarker = observer((props: MapMarkerProps) => {
  const { at, rotation = 0, className = '', label, onDragStart, onDrop, children, ...others } = props;
  const { popup, popupAnchor, onOpen, onPress, ...options } = others;
  const { map, renderer } = useMap();
  // A translated text within a drawing, such as the name at a pin, no longer shows.
  const [element] = useState(() => Object.assign(document.createElement('div'), { translate: false }));
  const [content] = useState(() => document.createElement('div'));
  const [marker, setMarker] = useState<Marker>();
  const [isOpen, setOpen] = useState(false);
  const dragged = useEffectEvent(() => onDragStart?.());
  const dropped = useEffectEvent((dragged: Marker) => {
    const { lat, lng } = dragged.getLngLat();
    // Nobody may move it any more, though its drag began before that.
    if (onDrop) onDrop({ lat, lng });
    else dragged.setLngLat(at);
  });
  const opened = useEffectEvent(() => onOpen?.());
  const pressed = useEffectEvent(() => onPress?.());

  // biome-ignore lint/correctness/useExhaustiveDependencies: how it lies on the map is settled when it is made.
  useEffect(() => {
    const made = new renderer.Marker({ element, ...options }).setLngLat(at).addTo(map);
    made.on('dragstart', () => dragged());
    made.on('dragend', () => dropped(made));
    setMarker(made);
    return () => void made.remove();
  }, [map, renderer, element]);

  useEffect(() => void marker?.setLngLat(at), [marker, at]);
  useEffect(() => void marker?.setRotation(rotation), [marker, rotation]);
  const isDraggable = !!onDrop;
  useEffect(() => void marker?.setDraggable(isDraggable), [marker, isDraggable]);
  const isMovedByKeys = isDraggable && !!label;
  useEffect(() => {
    if (!marker || !isMovedByKeys) return;
    let pause: ReturnType<typeof setTimeout> | undefined;
    const drop = () => {
      if (pause === undefined) return;
      clearTimeout(pause);
      pause = undefined;
      dropped(marker);
    };
    const move = (event: KeyboardEvent) => {
      const step = steps[event.key];
      if (!step) return;
      // The map would move, too.
      event.stopPropagation();
      event.preventDefault();
      if (pause === undefined) dragged();
      const { x, y } = map.project(marker.getLngLat());
      marker.setLngLat(map.unproject([x + step[0], y + step[1]]));
      clearTimeout(pause);
      pause = setTimeout(drop, millisecondsToDrop);
    };
    element.addEventListener('keydown', move);
    // Whoever goes on to the next button has found the place.
    element.addEventListener('blur', drop);
    return () => {
      drop();
      element.removeEventListener('keydown', move);
      element.removeEventListener('blur', drop);
    };
  }, [map, marker, element, isMovedByKeys]);
  const hasPopup = !!popup;
  useEffect(() => {
    if (!marker || !hasPopup) return;
    const made = new renderer.Popup({ ...popupOptions, anchor: popupAnchor }).setDOMContent(content);
    made.on('open', () => {
      flushSync(() => setOpen(true));
      // The side with room depends on the pop-up's content.
      made.setLngLat(marker.getLngLat());
      opened();
    });
    made.on('close', () => setOpen(false));
    marker.setPopup(made);
    return () => void marker.setPopup(null);
  }, [marker, renderer, content, hasPopup, popupAnchor]);

  const isButton = !!onPress;
  useEffect(() => {
    if (!isButton) return;
    const press = () => pressed();
    const pressKey = ({ key }: KeyboardEvent) => (key === 'Enter' || key === ' ') && pressed();
    element.addEventListener('click', press);
    element.addEventListener('keydown', pressKey);
    return () => {
      element.removeEventListener('click', press);
      element.removeEventListener('keydown', pressKey);
    };
  }, [element, isButton]);
  const isReached = isButton || isMovedByKeys;
  useEffect(() => {
    if (!isReached) return;
    element.tabIndex = 0;
    return () => element.removeAttribute('tabindex');
  }, [element, isReached]);

  useEffect(() => {
    element.ariaLabel = label ?? '';
    element.ariaHidden = label ? null : 'true';
    element.role = hasPopup || isButton ? 'button' : 'img';
  }, [element, label, hasPopup, isButton]);
  useEffect(() => {
    element.ariaExpanded = hasPopup ? String(isOpen) : null;
  }, [element, hasPopup, isOpen]);
  useEffect(() => {
    const names = className.split(' ').filter(Boolean);
    element.classList.add(...names);
    return () => element.classList.remove(...names);
  }, [element, className]);

  const close = () => {
    marker?.getPopup()?.remove();
    element.focus();
  };
  const shown = typeof popup === 'function' ? isOpen && popup(close) : popup;
  return (
    <>
      {createPortal(children, element)}
      {shown && createPortal(shown, content)}
    </>
  );
});
