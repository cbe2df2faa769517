/*
 * Gathers the settings cards for the two chat windows, the one in VR and the one on the desktop. A
 * switch at the top picks the window, and its key is passed to the cards, so one set of components
 * serves both. The gift alert cards take no key and stay the same whichever window is chosen.
 */
import { useState } from 'react';
import { SegmentedControl } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import {
  ChatWindowSource,
  FilterCards,
  GiftAlertCards,
  LayoutCards,
  StyleCards,
  WindowCards,
  type WindowKey,
} from '../../chatWindows/index.ts';

/** Everything about the chat in VR, or about the one beside OBS. */
export default function ChatWindowEditor() {
  // Kept only while the editor is open, so it starts on the VR window each time. The cards aren't
  // keyed by it: on a switch React keeps them and gives them the new section, so whatever state
  // they hold must not belong to one window.
  const [section, setSection] = useState<WindowKey>('vrChatOverlay');
  return (
    <>
      <SegmentedControl
        ariaLabel={t('Chat window')}
        value={section}
        onChange={setSection}
        options={[
          {
            value: 'vrChatOverlay',
            label: t('VR overlay'),
            title: t('Transparent always-on-top window for XSOverlay / OVR Toolkit / VR browser sources.'),
          },
          {
            value: 'desktopChatOverlay',
            label: t('Desktop overlay'),
            title: t('A normal window for mouse and keyboard, to dock next to OBS.'),
          },
        ]}
      />
      <WindowCards section={section} />
      <LayoutCards section={section} />
      <StyleCards section={section} />
      <FilterCards section={section} />
      <ChatWindowSource section={section} />
      <div className="dock-part">
        <GiftAlertCards />
      </div>
    </>
  );
}
