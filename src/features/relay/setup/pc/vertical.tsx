/*
 * Turns the relay status into one toned sentence about the vertical feed, and shows it below the
 * steps for sending a vertical stream from OBS. Data runs one way: the help takes the status out
 * of the relay state, the function picks the first case that fits, and the small component draws
 * the result or nothing. The order of the cases matters: a picture that arrives comes first, then
 * a tool that sends to the wrong place, then platforms that still wait. No state is kept here, so
 * the line follows the status it is given.
 */
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import { BoldText } from '../../../../components/widgets/index.ts';
import { formatList } from '../../../../i18n/formatList.ts';
import { t, tp } from '../../../../i18n/index.ts';
import { destinationName } from '../../destinations/destinationName.ts';
import type { RelayState } from '../../state/useRelay.ts';
import type { Wording } from '../../wording/tone.ts';
import { NumberedSteps } from '../frame/index.ts';
import { placesOf } from '../pieces/index.ts';
import { GetPlugin } from './ObsModeSteps.tsx';

/** How the upright picture does; null for whoever has none and needs none. */
export function verticalFeedLine(status: FullRelayStatus | null): Wording | null {
  if (!status) return null;
  const { feeds, obsVertical } = status;
  // An arriving picture settles the matter, so a wrong server or key in obsVertical is no longer
  // looked at.
  if (feeds.vertical.online) {
    // The feed can be online without a format. The zeros then leave the size out, while 1080 and
    // 1920 give " · 1080×1920".
    const { width = 0, height = 0 } = feeds.vertical.format ?? {};
    const from = t(
      'from the old Vertical tool. Move to the plugin: in OBS, open Scenes Vertical and press Make scenes like it, then remove the tool under Tools → Scripts.',
    );
    // Both pieces bring their own leading space, so the text reads just "Coming in" when they are
    // empty.
    const text = t('Coming in{size}{from}', {
      size: width > 0 ? ` · ${width}×${height}` : '',
      from: obsVertical?.sending ? ` ${from}` : '',
    });
    return { text, tone: 'success' };
  }
  if (obsVertical?.running && (obsVertical.wrongServer || obsVertical.wrongKey)) {
    return {
      text: t('sending to {server} with the key {key}. Use the server {expected} and the key vertical.', {
        server: obsVertical.wrongServer || t('this relay'),
        key: obsVertical.wrongKey || 'vertical',
        expected: obsVertical.expectedServer,
      }),
      tone: 'attention',
    };
  }
  const waiting = placesOf(status).filter(({ feed }) => feed === 'vertical');
  // No place takes the vertical feed, so a missing picture is nothing to warn about.
  if (waiting.length === 0) return null;
  const names = formatList(waiting.map(destinationName));
  // The count chooses the wording: one name gives "waits for it", two or more give "wait for it".
  return {
    text: tp(waiting.length, '{names} waits for it', '{names} wait for it', { names }),
    tone: 'warning',
  };
}

/**
 * A null line makes the && give null, which React draws as nothing, so callers can pass the result
 * on unchecked.
 */
export const VerticalLine = ({ line }: { line: Wording | null }) =>
  line && (
    <p role="status">
      {t('Vertical:')}{' '}
      <span className="relay-tone" data-tone={line.tone}>
        {line.text}
      </span>
    </p>
  );

export const VerticalStreamHelp = ({ relay: { status } }: { relay: RelayState }) => (
  <>
    <p>
      <BoldText>
        {t(
          "For TikTok, YouTube Shorts and Instagram: the free plugin {plugin} has vertical scenes with their own sound ({docks} in OBS's Docks menu) and sends a 9:16 picture next to your normal stream, from the same OBS.",
          { plugin: '**Sendaro for OBS**', docks: '**Scenes Vertical, Sources, Preview, Mixer**' },
        )}
      </BoldText>
    </p>
    <NumberedSteps
      rows={[
        <div key="install" className="sd-list">
          <span>
            <BoldText>
              {t(
                'Install the plugin (Windows or Mac, OBS 31.1 or newer) and build a vertical scene in {x}.',
                {
                  x: '**Scenes Vertical**',
                },
              )}
            </BoldText>
          </span>
          <GetPlugin />
        </div>,
        <BoldText key="add">
          {t(
            'Add TikTok, Shorts or Instagram as a platform (step 1) with {x}. The settings check checks the vertical stream too.',
            { x: `**${t('Canvas: Vertical')}**` },
          )}
        </BoldText>,
      ]}
    />
    <VerticalLine line={verticalFeedLine(status)} />
  </>
);
