import { createContext, type ReactNode, useContext, useEffect, useSyncExternalStore } from 'react';
import type { Frame, FrameType } from '#shared/contract/index.ts';
import { verbatim } from '#shared/msg.ts';
import type { Settings } from '#shared/settings/index.ts';
import { useLatest } from '../services/useLatest.ts';
import type { AppWindow } from './editing.ts';
import type { Page } from './page.ts';
import type { Derived } from './slice.ts';
import type { Live } from './values.ts';

export type { ChatRow } from './chat/groupedLines.ts';
export type { AlertItem, ChatListItem, Live } from './values.ts';
export type { AppWindow, Page };

const PageContext = createContext<Page | null>(null);

export const PageProvider = ({ page, children }: { page: Page; children: ReactNode }) => (
  <PageContext value={page}>{children}</PageContext>
);

/** What the page knows and receives, for event handlers. What is drawn is read with the hooks below. */
export function usePage(): Page {
  const page = useContext(PageContext);
  if (!page) throw new Error(verbatim('This component is drawn outside of a page that has live state.'));
  return page;
}

/** The same on a page that can also save: `updateSetting` and its neighbours. */
export const useAppWindow = () => usePage() as AppWindow;

function useValue<Value, Part>(
  { subscribe, shown }: Omit<Derived<Value>, 'now'>,
  pick: (value: Value) => Part,
) {
  return useSyncExternalStore(subscribe, () => pick(shown()));
}
const whole = <Value,>(value: Value) => value;

/**
 * One of the page's live values: `useLive('statuses')`. With `pick` the component is drawn again only when that part
 * changes: `useLive('statuses', all => all.twitch?.state)`. It must pick what is there, and make nothing new.
 */
export function useLive<Name extends keyof Live>(name: Name): Live[Name];
export function useLive<Name extends keyof Live, Part>(name: Name, pick: (value: Live[Name]) => Part): Part;
export function useLive<Name extends keyof Live>(name: Name, pick: (value: Live[Name]) => unknown = whole) {
  return useValue<Live[Name], unknown>(usePage().live[name], pick);
}

/** One global setting. */
export const useSetting = <Key extends keyof Settings>(key: Key): Settings[Key] =>
  useLive('settings', settings => settings[key]);

/** The settings as the chat overlay draws them, with the edited profile's own values. */
export const useLook = () => useValue(usePage().look, whole);

/** One of them. */
export const useLookSetting = <Key extends keyof Settings>(key: Key): Settings[Key] =>
  useValue(usePage().look, look => look[key]);

/** The chat as an overlay draws it. */
export const useChatRows = () => useValue(usePage().rows, whole);

/** Asks at the start and with each new connection, for what frames only change. */
export function useAskWhenConnected(ask: () => void) {
  const page = usePage();
  const latest = useLatest(ask);
  useEffect(() => page.askWhenConnected(() => latest.current()), [page]);
}

/** Runs for each frame of that type, without drawing anything. */
export function useFrame<Type extends FrameType>(type: Type, onFrame: (frame: Frame<Type>) => void) {
  const page = usePage();
  const latest = useLatest(onFrame);
  useEffect(() => page.onFrame(type, frame => latest.current(frame)), [page, type]);
}
