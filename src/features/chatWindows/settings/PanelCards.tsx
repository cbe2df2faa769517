/*
 * Switches for the panels beside the chat, with their width, row count and columns, and an editor
 * for the quick commands. The switches and sliders come from useWindowFields and write through its
 * change, as the editor does. That shared path matters: besides merging the fields, change unfolds
 * the side panels when addsPanel finds that the edit adds one. Writing a panel switch some other
 * way would skip this, and a panel just turned on could stay folded away.
 */
import { SectionCard } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { LayoutEditor } from '../quickCommands/LayoutEditor.tsx';
import { useWindowFields, type WindowCardsProps } from './section.ts';

/** What a streamer reads and presses beside the chat. */
export function PanelCards({ section }: WindowCardsProps) {
  // The settings are read directly only for the quick commands: their editor is there while
  // showQuickCommands is on, and leaves the page with the switch. Turning it off writes no
  // quickCommands, so the saved layout is back when the switch is.
  const { settings, change, slider, toggle } = useWindowFields(section);
  return (
    <>
      <SectionCard title={t('Session panels (TikTok)')}>
        {toggle(
          'showStreamStatus',
          t('Stream status'),
          t(
            "Top strip in the VR panel showing each platform's connection state + a Connect/Stop button so you can defer TikTok/Kick connections until you're actually in VR.",
          ),
        )}
        {toggle(
          'showQuickCommands',
          t('Quick commands'),
          t(
            'In-VR buttons to flip who gets read aloud (Everyone / Followers / Subscribers), toggle TTS + song requests, and clear the chat overlay.',
          ),
        )}
        {toggle(
          'showWatchersPanel',
          t('Watchers (unified)'),
          t(
            'Single rail listing active chatters from every connected platform, grouped by platform with logo badges. Replaces the old per-platform watcher panels.',
          ),
        )}
        {toggle(
          'showLikesLeaderboard',
          t('Top likers (TikTok)'),
          t(
            "Ranks viewers by how many hearts they've tapped this stream. Resets when the TikTok connection drops.",
          ),
        )}
        {toggle(
          'showSongRequests',
          t('Song requests'),
          t(
            "The Spotify queue built from viewer !play / channel-point song requests, with who requested each track. Streamer-played songs aren't shown: only viewer requests.",
          ),
        )}
        {slider('sidePanelWidth', t('Panel width'), 160, 400, { step: 10 })}
        {slider('sidePanelMax', t('Max rows'), 3, 25, { suffix: '' })}
        {toggle(
          'sidePanelsTwoColumns',
          t('Two columns'),
          t(
            'Spill the panels into a second column once the first fills the window height, so a full set of expanded panels stays on-screen instead of running off the bottom. Doubles the horizontal space the panels occupy.',
          ),
        )}
      </SectionCard>
      {settings.showQuickCommands && (
        <LayoutEditor saved={settings.quickCommands} onChange={quickCommands => change({ quickCommands })} />
      )}
    </>
  );
}
