/*
 * Sends a made-up cheer through the chat inject endpoint so the streamer can hear whether the bit
 * limit lets it past the audience rule. The limit and audience from the rules prop determine two
 * bit counts, one that meets the limit and one meant as a control. Pressing a button marks it,
 * waits for saved(), then posts the message. An obstacle, either locked tests or Twitch not being
 * read, disables both buttons and is shown as text.
 */
import { useState } from 'react';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { testsLockedText, useTestsLocked } from '../../../components/testMode/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { useSpeech } from '../useSpeech.ts';

/**
 * How long a pressed button stays disabled and shows the ellipsis.
 */
const PRESSED_MS = 600;

/** A made-up viewer whom no audience knows cheers: whether the line is read tells how the limit works. */
export function CheerTest({ rules }: { rules: Partial<ReadAloudRules> }) {
  const { saved, tts } = useSpeech();
  const isLocked = useTestsLocked();
  // It would be heard on stream, or nowhere at all.
  const obstacle = isLocked
    ? testsLockedText()
    : tts.twitch?.enabled
      ? ''
      : t("Twitch chat isn't read aloud, so no cheer is either. Turn it on in step 1.");
  // Holds the bit count of the pressed button, with 0 for none, so the count doubles as the
  // button's identity.
  const [pressed, setPressed] = useState(0);
  // A saved 0 must survive here, since it means the bypass is off; only a missing value becomes
  // 100.
  const limit = rules.cheerSpeakBits ?? 100;
  const audience = rules.audience || 'followers';
  // With the limit at 0 there is no threshold to meet, so the button sends 100 bits and tests the
  // plain audience rule.
  const enough = limit || 100;
  // A limit of 100 gives 50. A limit of 30 would give -20, which is raised to 1 so that the
  // message still carries bits.
  const tooFew = Math.max(1, limit - 50);

  async function cheer(bits: number) {
    setPressed(bits);
    // The trailing 0 is the argument setTimeout passes to setPressed. The mark is cleared on time
    // even while the request is still running.
    setTimeout(setPressed, PRESSED_MS, 0);
    // Must come before the post: a falsy result from saved() ends the test with nothing sent.
    if (!(await saved())) return;
    await apiPostWithToast('POST /api/chat/inject', {
      body: {
        message: {
          platform: 'twitch',
          user: 'CheerTester',
          userName: 'cheertester',
          role: null,
          isSubscriber: false,
          isModerator: false,
          isFollower: false,
          isVip: false,
          text: t('Testing the cheer bypass with {bits} bits', { bits }),
          bits,
          timestamp: Date.now(),
          messageId: `test_${Date.now()}`,
        },
      },
      failMessage: t('The test was not sent'),
    });
  }

  // An obstacle replaces the button's own tooltip, so hovering explains why it is disabled.
  const button = (bits: number, label: string, title: string) => (
    <button
      type="button"
      className="ui-btn-secondary ui-btn-sm"
      title={obstacle || title}
      disabled={pressed === bits || obstacle !== ''}
      onClick={() => cheer(bits)}
    >
      {pressed === bits ? '…' : label}
    </button>
  );

  // The control button is left out when the limit is 0 or the audience is everyone, because in
  // both cases a small cheer being read would prove nothing about the limit.
  return (
    <div className="sd-list">
      <b className="ui-label">{t('Test the bypass')}</b>
      <p className="sd-hint">
        {t(
          "Sends a fake Twitch chat message with bits, the same way real chat arrives, so you can check whether it speaks without needing a real cheerer. The fake user has no roles (not a sub, mod or follower), so it's a clean test of the audience override.",
        )}
      </p>
      <div className="sd-line">
        {button(
          enough,
          tp(enough, 'Test {bits} bit', 'Test {bits} bits', { bits: enough }),
          limit > 0
            ? tp(
                enough,
                'Sends {bits} bit: should speak (at or above the threshold)',
                'Sends {bits} bits: should speak (at or above the threshold)',
                { bits: enough },
              )
            : t('Bypass disabled (threshold = 0); this still tests the normal audience filter'),
        )}
        {limit > 0 &&
          audience !== 'everyone' &&
          button(
            tooFew,
            t('Test {bits} bits (control)', { bits: tooFew }),
            t('Sends {bits} bits: should NOT speak (below the threshold, audience = {audience})', {
              bits: tooFew,
              audience,
            }),
          )}
      </div>
      {obstacle && <p className="sd-hint">{obstacle}</p>}
    </div>
  );
}
