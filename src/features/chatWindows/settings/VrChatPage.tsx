import { ChatWindowSource } from './ChatWindowSource.tsx';
import { FilterCards } from './FilterCards.tsx';
import { LayoutCards } from './LayoutCards.tsx';
import { ResetChatWindow } from './ResetChatWindow.tsx';
import { StyleCards } from './StyleCards.tsx';
import { WindowCards } from './WindowCards.tsx';

/** By the tab of the main window that shows them. */
const CARDS = { vrWindow: WindowCards, vrLayout: LayoutCards, vrStyle: StyleCards, vrFilters: FilterCards };

/** The settings of the chat window in VR. */
export default function VrChatPage({ tab }: { tab: string }) {
  const Cards = CARDS[tab as keyof typeof CARDS];
  return (
    <>
      <Cards section="vrChatOverlay" />
      <ResetChatWindow section="vrChatOverlay" />
      <ChatWindowSource section="vrChatOverlay" />
    </>
  );
}
