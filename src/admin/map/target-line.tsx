/*
 * Shows the position kept in client state as one dimmed line beside a compass.
 */
import { Group, Text } from '@mantine/core';
import Compass from 'lucide-react/icons/compass';
import { observer } from 'mobx-react-lite';
import { clientState } from '#platform/client/page.ts';
import { currentPos } from './current-pos.ts';

/** The target position in figures: "52.3574:4.8662". */
export const TargetLine = observer(() => {
  const position = clientState.get(currentPos);
  // Figures are cut after seven characters, not rounded: 52.357412 shows as 52.3574, and
  // -52.357412 as -52.357, since the sign counts.
  return (
    <Group gap={6} c="dimmed" mih={24} miw="8.5rem" wrap="nowrap">
      <Compass size={16} aria-hidden />
      <Text fz="sm" style={{ fontVariantNumeric: 'tabular-nums' }}>
        {position && [position.lat, position.lng].map(degrees => String(degrees).slice(0, 7)).join(':')}
      </Text>
    </Group>
  );
});
