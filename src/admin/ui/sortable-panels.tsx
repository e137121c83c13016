import './sortable-panels.css';
import {
  type Announcements,
  type CollisionDetection,
  DndContext,
  type DragEndEvent,
  KeyboardCode,
  type KeyboardCoordinateGetter,
  KeyboardSensor,
  PointerSensor,
  type UniqueIdentifier,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { arrayMove, SortableContext, useSortable, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { Accordion, ActionIcon } from '@mantine/core';
import CornerDownRight from 'lucide-react/icons/corner-down-right';
import GripVertical from 'lucide-react/icons/grip-vertical';
import { observer } from 'mobx-react-lite';
import { type ReactNode, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { PageParts } from '#ui/if-drawable.tsx';
import { tell } from '#ui/kit/dialogs.tsx';
import { useStillLine } from './still-line.ts';
import { UnsavedMark } from './unsaved.tsx';

interface Item {
  readonly _id: string;
}

interface PanelParts<T extends Item> {
  /** The name of an entry, for people who can't see it move. */
  nameOf(item: T): string;
  /** The line that opens the panel. */
  head(item: T): ReactNode;
  panel(item: T): ReactNode;
  /** Signs and buttons at the end of that line, which open nothing. */
  aside?(item: T): ReactNode;
  className?(item: T): string | undefined;
  /** Whether the form of this name is in the panel, or behind it. */
  leadsTo(item: T, about: string): boolean;
  /** The entry belongs to the one above it and moves with that alone. */
  isTied?(item: T): boolean;
}

interface SortablePanelsProps<T extends Item> extends PanelParts<T> {
  items: readonly T[];
  opened: string | undefined;
  onOpen(id: string | undefined): void;
  /** Stores all ids in their new order. Without it the order is fixed. */
  onSort?(ids: string[]): Promise<unknown>;
}

interface PanelProps<T extends Item> extends PanelParts<T> {
  item: T;
  isOpen: boolean;
  isFixed: boolean;
}

/**
 * Finds the panel over which another one is held, by their heads: how much hangs below the held one doesn't count. On
 * the way down, all that hangs below the other belongs to it, so that there is room between its end and the next head.
 */
const nearestHead: CollisionDetection = ({ active, collisionRect, droppableRects, droppableContainers }) => {
  const held = droppableRects.get(active.id);
  return droppableContainers
    .flatMap(droppableContainer => {
      const { id } = droppableContainer;
      const rect = droppableRects.get(id);
      if (!rect) return [];
      const isBelow = held && rect.top > held.top;
      const last = isBelow ? rect.bottom - Math.min(rect.height, held.height) : rect.top;
      const value = Math.max(rect.top - collisionRect.top, collisionRect.top - last, 0);
      return [{ id, data: { droppableContainer, value } }];
    })
    .sort((a, b) => a.data.value - b.data.value);
};

/** Lets an arrow key move a panel to the next head. */
const toNextHead: KeyboardCoordinateGetter = (event, { currentCoordinates, context }) => {
  const { collisionRect, droppableRects } = context;
  const isDown = event.code === KeyboardCode.Down;
  if (!collisionRect || !(isDown || event.code === KeyboardCode.Up)) return undefined;
  event.preventDefault();
  const steps = [...droppableRects.values()].map(({ top }) => top - collisionRect.top);
  // Browsers round the places of elements, so one pixel is no step.
  const ahead = steps.filter(step => (isDown ? step > 1 : step < -1));
  if (!ahead.length) return undefined;
  const step = isDown ? Math.min(...ahead) : Math.max(...ahead);
  return { ...currentCoordinates, y: currentCoordinates.y + step };
};

const Panel = observer(<T extends Item>({ item, isOpen, isFixed, ...parts }: PanelProps<T>) => {
  const isTied = parts.isTied?.(item) ?? false;
  const sortable = useSortable({ id: item._id, disabled: { draggable: isFixed || isTied, droppable: isFixed } });
  // Long lists of forms cost time: each is made when its panel first opens, and then stays with its typed values.
  const [wasOpen, setWasOpen] = useState(isOpen);
  if (isOpen && !wasOpen) setWasOpen(true);

  const { transform, transition, isDragging } = sortable;
  const classes = ['sortable-panel', isDragging && 'isDragged', isTied && 'isTied', parts.className?.(item)];
  return (
    <Accordion.Item
      ref={sortable.setNodeRef}
      value={item._id}
      className={classes.filter(Boolean).join(' ')}
      style={{ transform: transform ? `translateY(${transform.y}px)` : undefined, transition }}
    >
      <div className="sortable-panel-head">
        {isTied && <CornerDownRight size={18} aria-hidden />}
        {!isTied && !isFixed && (
          <ActionIcon
            ref={sortable.setActivatorNodeRef}
            className="sortable-panel-grip"
            {...sortable.attributes}
            {...sortable.listeners}
            aria-label={i18n.__('admin_sort_handle', { name: parts.nameOf(item) })}
          >
            <GripVertical size={18} aria-hidden />
          </ActionIcon>
        )}
        <Accordion.Control>
          <PageParts>{parts.head(item)}</PageParts>
        </Accordion.Control>
        <UnsavedMark leadsTo={about => parts.leadsTo(item, about)} />
        {parts.aside?.(item)}
      </div>
      <Accordion.Panel>
        <PageParts>{wasOpen && parts.panel(item)}</PageParts>
      </Accordion.Panel>
    </Accordion.Item>
  );
});

/** Tells that a new order wasn't stored. The list shows the one that the server keeps. */
export const tellUnsorted = (): Promise<void> =>
  tell({ kind: 'error', title: i18n.__('admin_error_sequence'), text: i18n.__('admin_errors_tryagain') });

/** A list of panels, one of them open, that people put in order: by mouse, by finger or by keyboard. */
export const SortablePanels = observer(<T extends Item>(props: SortablePanelsProps<T>) => {
  const { items, opened, onOpen, onSort, ...parts } = props;
  const sensors = useSensors(
    useSensor(PointerSensor),
    // A page that glides would answer the next key from somewhere on its way.
    useSensor(KeyboardSensor, { coordinateGetter: toNextHead, scrollBehavior: 'auto' }),
  );
  const stillLine = useStillLine(opened);
  const ids = items.map(({ _id }) => _id);

  const drop = ({ active, over }: DragEndEvent) => {
    if (!over || over.id === active.id) return;
    onSort?.(arrayMove(ids, ids.indexOf(String(active.id)), ids.indexOf(String(over.id)))).catch(tellUnsorted);
  };

  const tellPlace = (id: UniqueIdentifier, place: UniqueIdentifier = id) => {
    const item = items.find(({ _id }) => _id === id);
    if (!item) return undefined;
    const values = { name: parts.nameOf(item), place: ids.indexOf(String(place)) + 1, count: ids.length };
    return i18n.__('admin_sort_place', values);
  };
  const announcements: Announcements = {
    onDragStart: ({ active }) => tellPlace(active.id),
    onDragOver: ({ active, over }) => tellPlace(active.id, over?.id),
    onDragEnd: ({ active, over }) => tellPlace(active.id, over?.id),
    onDragCancel: ({ active }) => tellPlace(active.id),
  };

  return (
    <DndContext
      sensors={sensors}
      collisionDetection={nearestHead}
      accessibility={{ announcements, screenReaderInstructions: { draggable: i18n.__('admin_sort_help') } }}
      onDragEnd={drop}
    >
      <SortableContext items={ids} strategy={verticalListSortingStrategy}>
        <Accordion
          variant="contained"
          order={3}
          transitionDuration={0}
          value={opened ?? null}
          onChange={id => onOpen(id ?? undefined)}
          {...stillLine}
        >
          {items.map(item => (
            <Panel key={item._id} {...parts} item={item} isOpen={item._id === opened} isFixed={!onSort} />
          ))}
        </Accordion>
      </SortableContext>
    </DndContext>
  );
});
