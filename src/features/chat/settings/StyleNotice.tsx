import { Notice, NoticeButton } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useLook } from '../../../live/index.tsx';
import { chatStyleOf } from '../chatStyles/styles.ts';

/** How the rows of the chosen style are made; undefined for the one that the streamer shapes. */
export const useRowDesign = () => chatStyleOf(useLook()).row;

/** Above what is left of a page that belongs to the one style without a design of its own. */
export function StyleNotice({ children }: { children: (style: string) => string }) {
  const { updateSetting } = useAppWindow();
  const { name, row } = chatStyleOf(useLook());
  if (!row) return null;
  return (
    <Notice
      stack
      action={
        <NoticeButton onClick={() => updateSetting('chatStyle', 'default')}>{t('Use Default')}</NoticeButton>
      }
    >
      {children(t(name))}
    </Notice>
  );
}
