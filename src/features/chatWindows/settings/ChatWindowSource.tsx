/*
 * Shows the card with the web address of a chat window and a hint that suits it: 'vrChatOverlay'
 * gets the vrchat view, and the other section gets the desktopchat view.
 */
import { SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import type { WindowCardsProps } from './section.ts';

/** The same chat in a browser source. */
export function ChatWindowSource({ section }: WindowCardsProps) {
  const isVr = section === 'vrChatOverlay';
  return (
    <SourceCard
      address={isVr ? '/?view=vrchat' : '/?view=desktopchat'}
      hint={
        isVr
          ? t('The same chat as a link, for OBS or a VR app that takes a web page.')
          : t(
              'Same overlay as a plain web page: useful if your VR / OBS tool prefers a Web Browser source over window capture.',
            )
      }
    />
  );
}
