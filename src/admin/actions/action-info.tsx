import './action-info.css';
import { ActionIcon, Group, Tooltip } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import ArrowDown from 'lucide-react/icons/arrow-down';
import Info from 'lucide-react/icons/info';
import { observer } from 'mobx-react-lite';

interface ActionInfoProps {
  /** What the sign says; without it the place stays empty. */
  text: string | undefined;
  /** Another action follows. */
  hasNext?: boolean;
  sign?: LucideIcon;
}

/** A sign beside an action that says, when asked, how the chain goes on. */
export const ActionInfo = observer(({ text, hasNext, sign: Sign = Info }: ActionInfoProps) => (
  <Group gap={0} w={44} flex="none">
    {text && (
      <Tooltip label={text} multiline maw={280} events={{ hover: true, focus: true, touch: true }}>
        <ActionIcon component="span" role="note" tabIndex={0} aria-label={text} w="auto" px={4}>
          <Sign size={18} aria-hidden />
          {hasNext && <ArrowDown size={14} aria-hidden />}
        </ActionIcon>
      </Tooltip>
    )}
  </Group>
));
