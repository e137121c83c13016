/*
 * Shows the live game types sorted by name, under a link for a new one and, for root, a button
 * that imports one from a file. Each row is a MenuEntry that links to the editor and carries
 * buttons, whose work is done in game-type-actions. A type the user may not write gets a lock but
 * keeps its link and its duplicate button; exporting is offered to root alone. LongList is told
 * the row height by the same module that draws the rows, so the two have to change together.
 */
import { Anchor, FileButton, UnstyledButton } from '@mantine/core';
import Copy from 'lucide-react/icons/copy';
import Download from 'lucide-react/icons/download';
import Plus from 'lucide-react/icons/plus';
import Upload from 'lucide-react/icons/upload';
import { observer } from 'mobx-react-lite';
import { useRef } from 'react';
import { sortedByText } from '#admin/ui/sorted-by-text.ts';
import { i18n } from '#core/i18n/i18n.ts';
import { type GameType, GameTypes } from '#model/content/game-types.ts';
import { Icons } from '#model/office/icons.ts';
import { fieldTranslateByPriority } from '#ui/field-texts.ts';
import { SignButton } from '#ui/kit/sign-button.tsx';
import { LongList } from '#ui/long-list.tsx';
import { pathTo } from '#ui/navigation.ts';
import { isRoot, userHasWritePermission } from '#ui/rights.ts';
import { duplicate, exportToFile, importFromFile } from './game-type-actions.ts';
import { entryHeight, MenuEntry } from './menu-entry.tsx';

/**
 * Sorting, the list's own text and the visible name all go through this one function. Were they to
 * differ, rows would stand in an order that doesn't match what is read.
 */
const nameOf = (type: GameType) => fieldTranslateByPriority(type, 'gameTypeName');

/** The game types of the customer that is being looked at. */
export const GameTypeList = observer(() => {
  // The same file may be chosen again once it has been mended.
  const forget = useRef<() => void>(null);
  // A browser reports no change when the file chosen is the one its input already holds, so the
  // input is emptied after each attempt. Using finally covers success, failure and a refused file
  // type alike. The ref is filled by FileButton, which only root gets, hence the optional call.
  const importChosen = (file: File | null) => importFromFile(file).finally(() => forget.current?.());
  return (
    <>
      <div className="office-menu-actions">
        <Anchor href={pathTo('gametype.create')}>
          <Plus size={16} aria-hidden /> {i18n.__('admin_nav_applications_new')}
        </Anchor>
        {isRoot() && (
          <FileButton onChange={importChosen} accept="application/json" resetRef={forget}>
            {({ onClick }) => (
              <UnstyledButton onClick={onClick}>
                <Upload size={16} aria-hidden /> {i18n.__('admin_nav_applications_import')}
              </UnstyledButton>
            )}
          </FileButton>
        )}
      </div>
      <ul>
        <LongList
          of="list"
          records={sortedByText(GameTypes.live.find(), nameOf)}
          rowHeight={entryHeight}
          textOf={nameOf}
        >
          {(type: GameType) => (
            <MenuEntry
              href={pathTo('gametype.edit', { _id: type._id })}
              picture={Icons.live.findOne(type.genericProperties.gameTypeIconId ?? '')?.url ?? ''}
              name={nameOf(type)}
              isLocked={!userHasWritePermission(type)}
            >
              {isRoot() && (
                <SignButton
                  label={i18n.__('admin_nav_applications_export')}
                  sign={Download}
                  onClick={() => exportToFile(type._id)}
                />
              )}
              <SignButton
                label={i18n.__('admin_nav_applications_duplicate')}
                sign={Copy}
                onClick={() => duplicate(type._id)}
              />
            </MenuEntry>
          )}
        </LongList>
      </ul>
    </>
  );
});
