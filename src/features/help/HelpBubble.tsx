/*
 * Connects the help button with the help sheet and keeps the unread count fresh. The account link
 * decides whether tickets are asked for: on a timer, when the page becomes visible, and whenever
 * the sheet is closed. The open view is held here, so button and sheet agree on it.
 */
import './help.css';
import { useEffect } from 'react';
import { SafeArea } from '../../components/topbar/index.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { useLatest } from '../../services/useLatest.ts';
import { usePoll } from '../../services/usePoll.ts';
import { useCloudLink } from '../account/index.ts';
import { HelpLauncher } from './HelpLauncher.tsx';
import { HelpSheet } from './HelpSheet.tsx';
import { readTickets } from './inbox.ts';
import { useHelpView } from './useHelpView.ts';

const UNREAD_POLL_PERIOD = 60_000;

function Help() {
  const { link, ask: askLink } = useCloudLink();
  const inbox = useAnswer(readTickets);
  const { view, go } = useHelpView();
  const { ask } = inbox;
  const isSignedIn = link?.signedIn === true;
  // While the link is not known yet, this and isSignedIn are both false, so neither case is
  // assumed.
  const signedOut = link?.signedIn === false;

  // A hidden page asks for nothing. The listener below also fires on hiding, and this return stops
  // it there.
  function check() {
    if (document.hidden) return;
    void askLink();
    if (isSignedIn) void ask();
  }
  usePoll(check, UNREAD_POLL_PERIOD, { atOnce: false });
  // The listener is added once, so it must reach the newest check through this reference.
  // Otherwise it would keep the sign-in state of the first render.
  const latest = useLatest(check);
  useEffect(() => {
    const onShown = () => latest.current();
    document.addEventListener('visibilitychange', onShown);
    return () => document.removeEventListener('visibilitychange', onShown);
  }, []);

  const isOpen = view !== null;
  // Once at the start, and again for what was read meanwhile.
  useEffect(() => {
    if (isSignedIn && !isOpen) void ask();
  }, [isSignedIn, isOpen, ask]);

  // Tickets with 2, none and 1 unread add up to 3. Signed out counts as 0, even if tickets are
  // still held.
  const unread = signedOut
    ? 0
    : (inbox.value?.tickets ?? []).reduce((sum, one) => sum + (one.unread ?? 0), 0);
  return (
    <>
      <HelpSheet view={view} go={go} signedOut={signedOut} inbox={inbox} />
      <HelpLauncher open={isOpen} unread={unread} onToggle={() => go(isOpen ? null : 'list')} />
    </>
  );
}

/** The way to the Sendaro team, at the corner of the main window. Another account has other questions. */
export default function HelpBubble() {
  // Address and email form the key of Help, so another account mounts it anew and drops its state.
  const { link } = useCloudLink();
  return (
    <div className="help-corner">
      <SafeArea name="help" resetKey={link?.email}>
        <Help key={link ? link.url + link.email : ''} />
      </SafeArea>
    </div>
  );
}
