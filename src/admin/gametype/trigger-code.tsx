import { Button, Image, Modal, Stack } from '@mantine/core';
import Download from 'lucide-react/icons/download';
import QrCode from 'lucide-react/icons/qr-code';
import { observer } from 'mobx-react-lite';
import { useMemo, useState } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import type { Trigger } from '#model/content/triggers.ts';
import { drawCode } from '#ui/drawn-code.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';

/** The code that fires a trigger, as a picture to be printed: the address of its data. */
const drawTriggerCode = (triggerId: string): string => drawCode(JSON.stringify({ eventId: triggerId }), 0.5);

const Code = observer(({ trigger }: { trigger: Trigger }) => {
  const name = fieldTranslateByPriority(trigger, 'eventName');
  const picture = useMemo(() => drawTriggerCode(trigger._id), [trigger._id]);
  return (
    <Stack align="center">
      <Image src={picture} alt={name} w="100%" maw={340} />
      <Button
        component="a"
        href={picture}
        // The picture tells nothing of its place: the name has to, in any script. Browsers take out what no file may have.
        download={`${name || trigger._id}.jpg`}
        variant="default"
        leftSection={<Download size={16} aria-hidden />}
      >
        {i18n.__('admin_qrcode_download')}
      </Button>
    </Stack>
  );
});

/** A button that shows the code with which players fire a trigger. */
export const TriggerCode = observer(({ trigger }: { trigger: Trigger }) => {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button
        variant="light"
        leftSection={<QrCode size={16} aria-hidden />}
        style={{ alignSelf: 'start' }}
        onClick={() => setOpen(true)}
      >
        {i18n.__('admin_gametype_triggers_qrcode_caption')}
      </Button>
      <Modal opened={isOpen} onClose={() => setOpen(false)} title={fieldTranslateByPriority(trigger, 'eventName')}>
        <Code trigger={trigger} />
      </Modal>
    </>
  );
});
