/*
 * Puts the settings of the desktop chat window on one page, with a control that swaps the cards in
 * the middle. The reset and the browser source below stay whichever part is chosen.
 */
import { useState } from 'react';
import { SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { ChatWindowSource } from './ChatWindowSource.tsx';
import { FilterCards } from './FilterCards.tsx';
import { LayoutCards } from './LayoutCards.tsx';
import { ResetChatWindow } from './ResetChatWindow.tsx';
import { StyleCards } from './StyleCards.tsx';
import { WindowCards } from './WindowCards.tsx';

/**
 * The keys are also the values of the control's options, and they give the state its type; a new
 * part needs an entry in both places.
 */
const PARTS = { window: WindowCards, layout: LayoutCards, style: StyleCards, filters: FilterCards };

/** All of the window beside OBS, in the parts that the one in VR has pages for. */
export default function DesktopTab() {
  const [part, setPart] = useState<keyof typeof PARTS>('window');
  // Changing the part unmounts the old cards, so state they hold themselves is lost.
  const Cards = PARTS[part];
  return (
    <>
      <SegmentedControl
        ariaLabel={t('Settings')}
        value={part}
        onChange={setPart}
        options={[
          { value: 'window', label: t('Window') },
          { value: 'layout', label: t('Layout') },
          { value: 'style', label: t('Style') },
          { value: 'filters', label: t('Filters') },
        ]}
      />
      <Cards section="desktopChatOverlay" />
      <ResetChatWindow section="desktopChatOverlay" />
      <ChatWindowSource section="desktopChatOverlay" />
    </>
  );
}
