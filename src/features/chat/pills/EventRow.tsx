import { useMemo } from 'react';
import type { PlatformEvent } from '#shared/records.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { ChatMessageView } from '../message/ChatMessageView.tsx';
import { EventPill } from './EventPill.tsx';
import { paidWords } from './pillWords.ts';

interface EventRowProps {
  alert: PlatformEvent & { id: string | number; bumpSeq?: number };
  settings: ChatLook;
  /** In pixels, where the pill stands beside the column of pictures. */
  indent?: number;
  isFresh?: boolean;
}

/** An event, and under it what the viewer paid to say. */
export function EventRow({ alert, settings: look, indent = 0, isFresh }: EventRowProps) {
  const text = paidWords(alert);
  // Tips of every service come by way of Ko-fi, whose logo would be the wrong one.
  const isOtherTip = Boolean(alert.provider);
  const settings = useMemo(
    () => (isOtherTip ? { ...look, platformShowLogo: false } : look),
    [look, isOtherTip],
  );
  return (
    <>
      <div style={{ paddingLeft: indent, marginBottom: text ? settings.groupedSpacing : 0 }}>
        <EventPill alert={alert} settings={settings} />
      </div>
      {text && (
        <ChatMessageView
          message={{ ...alert, kind: 'chat', user: alert.user ?? '', text }}
          settings={settings}
          isGrouped
          isNextGrouped={false}
          isFresh={isFresh}
        />
      )}
    </>
  );
}
