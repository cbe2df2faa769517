import './picture.css';
import { type ReactNode, useCallback, useMemo } from 'react';
import type { ChatLine } from '#shared/records.ts';
import type { Settings } from '#shared/settings/index.ts';
import { useLook } from '../../live/index.tsx';
import { fontStack } from '../../overlay/fonts.ts';
import { ChatMessageView } from '../chat/index.ts';

/** As wide as a picture for which the chat has its true size. */
const FULL_WIDTH = 640;
const SMALLEST = 0.3;

/** The streamer's own look, which stands still: rows come and go with the picture. */
function stillLook(settings: Settings): Settings {
  return {
    ...settings,
    animateMessages: false,
    animateTextReveal: false,
    avatarGrow: false,
    bubbleGrow: false,
    usernameGrow: false,
    censor: { ...settings.censor, enabled: false },
    translation: { ...settings.translation, enabled: false },
  };
}

export type PictureLine = Pick<ChatLine, 'user' | 'platform' | 'text'> & { id: string | number };

interface StreamPictureProps {
  label: string;
  lines: readonly PictureLine[];
  /** What stands in its corners. */
  children?: ReactNode;
}

/** A small stream with the chat in its corner, as viewers will see it. */
export function StreamPicture({ label, lines, children }: StreamPictureProps) {
  const look = useLook();
  const settings = useMemo(() => stillLook(look), [look]);
  const measure = useCallback((box: HTMLDivElement | null) => {
    if (!box) return;
    const sizes = new ResizeObserver(() =>
      box.style.setProperty('--scale', String(Math.max(SMALLEST, box.clientWidth / FULL_WIDTH))),
    );
    sizes.observe(box);
    return () => sizes.disconnect();
  }, []);
  return (
    <div ref={measure} className="begin-picture" role="img" aria-label={label}>
      {children}
      <ul translate="no" style={{ fontFamily: fontStack(look.fontFamily) }} data-usage-ignore>
        {lines.map(line => (
          <li key={line.id}>
            <ChatMessageView
              message={line}
              settings={settings}
              isGrouped={false}
              isNextGrouped={false}
              isFresh={false}
            />
          </li>
        ))}
      </ul>
    </div>
  );
}
