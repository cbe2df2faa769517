import { ResetDefaultsButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { resetChatWindow } from './defaults.ts';
import { useWindowSection, type WindowCardsProps } from './section.ts';

/** Ends each page of a chat window: puts all of its settings back. */
export function ResetChatWindow({ section }: WindowCardsProps) {
  const { settings, change } = useWindowSection(section);
  return (
    <ResetDefaultsButton
      label={
        section === 'vrChatOverlay'
          ? t('Reset chat window to defaults')
          : t('Reset desktop chat window to defaults')
      }
      onReset={() => change(resetChatWindow(section, settings))}
    />
  );
}
