/*
 * Combines the saved read-aloud settings with the platforms that are connected now and gives the
 * wizard one choice to show, change, save or undo. Edits stay in local state until save writes
 * them, and putBack returns to the settings seen on the first render.
 */
import { useEffect, useRef, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { audiencesOf, type CommonAudience, isCommon, READ_ALOUD_PLATFORMS } from '#shared/speechCatalog.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { enabledChats } from '../audience/audiences.ts';
import { useSpeech } from '../useSpeech.ts';

type Chats = readonly PlatformId[];

/**
 * Filtering the fixed list, not the answer, drops platforms that can't be read aloud and keeps one
 * order.
 */
async function findConnected(): Promise<Chats> {
  const { platforms } = await apiRequest('GET /api/platforms');
  const connected = new Set(platforms.filter(({ runtime }) => runtime.enabled).map(({ id }) => id));
  return READ_ALOUD_PLATFORMS.filter(platform => connected.has(platform));
}

/** Whose chat is read. `every`: how often to look who is connected, in milliseconds. */
export function useChatChoice(every: number | null) {
  const { tts, updateTts } = useSpeech();
  const { value, error, ask } = useAnswer(findConnected);
  useEffect(() => void ask(), [ask]);
  usePoll(ask, every);
  // useState without a setter keeps the value of the first render, so later updates to tts don't
  // change what is restored.
  const [before] = useState(tts);
  const isSaved = useRef(false);
  // Null means untouched, which differs from an empty list: that is a choice of no chat.
  const [picked, setPicked] = useState<Chats | null>(null);
  const enabled = enabledChats(tts);
  // An audience counts only if some chat is enabled already and it is one of the common ones;
  // otherwise the start is "followers".
  const [audience, setAudience] = useState<CommonAudience>(() => {
    const current = tts.twitch?.audience ?? '';
    return enabled.length > 0 && isCommon(current) ? current : 'followers';
  });

  const connected = value ?? [];
  // Until the streamer chooses, a chat that gets connected meanwhile joins in.
  const selected = picked ?? (enabled.length > 0 ? enabled : connected);

  return {
    isKnown: value !== null || error !== null,
    connected,
    shown: connected.length > 0 ? connected : READ_ALOUD_PLATFORMS,
    selected,
    // Starts from what is shown as selected, so the first toggle turns a preset into a choice:
    // with A and B on, switching B off picks just A.
    toggle: (platform: PlatformId, on: boolean) =>
      setPicked(READ_ALOUD_PLATFORMS.filter(one => (one === platform ? on : selected.includes(one)))),
    audience,
    setAudience,
    /** Who is read in the end: some chats can't tell who follows. */
    heard: selected.some(platform => audiencesOf(platform).includes(audience)) ? audience : 'everyone',
    save() {
      isSaved.current = true;
      setPicked(selected);
      // Chats that aren't selected are written too, which switches them off.
      for (const platform of READ_ALOUD_PLATFORMS) {
        updateTts(platform, { enabled: selected.includes(platform), audience });
      }
    },
    /** As it was before the guide. */
    putBack() {
      if (!isSaved.current) return;
      for (const platform of READ_ALOUD_PLATFORMS) {
        const { enabled: wasOn = false, audience: old } = before[platform] ?? {};
        updateTts(platform, { enabled: wasOn, ...(old && { audience: old }) });
      }
    },
  };
}
export type ChatChoice = ReturnType<typeof useChatChoice>;
