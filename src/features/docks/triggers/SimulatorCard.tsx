/*
 * Sends a made-up gift to the app and shows which events match it. The gift lives in local state
 * until one of two buttons calls run, which differ only in the fire flag: false checks the match,
 * true also calls the webhooks. Before sending, run waits for saved, and the answer is kept
 * together with the gift it belongs to. Report then turns that pair into a notice.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { MatchReport } from '#shared/contract/webhookTriggers.ts';
import { toNumber } from '#shared/settings/rules.ts';
import { InlineField, Notice, NumberBox, SectionCard } from '../../../components/controls/index.ts';
import { comma, t, tp } from '../../../i18n/index.ts';
import { useAppWindow } from '../../../live/index.tsx';
import { apiPostWithToast } from '../../../services/api.ts';

/**
 * Both the state of the form and most of the request body. run adds the repeat count, which is 1
 * for each test, and the fire flag.
 */
interface Gift {
  coins: number;
  giftName: string;
  user: string;
}

/**
 * Picks one of three notices, and the order counts. When webhooks are off it says so at once and
 * does not look at the matches, so the advice about filters appears only when they are on.
 */
function Report({ report: { enabled, matched }, gift }: { report: MatchReport; gift: Gift }) {
  if (!enabled) return <Notice tone="warning">{t('Webhooks are off: turn them on above.')}</Notice>;
  // The advice is filled in from the tested gift: with 50 coins the third point reads "min coins ≤
  // 50".
  if (matched.length === 0)
    return (
      <Notice tone="warning">
        {t(
          'No events matched this gift. Check: (1) event is active, (2) trigger type, (3) min coins ≤ {coins}, (4) user filter is "any" or matches {user}.',
          { coins: gift.coins, user: gift.user },
        )}
      </Notice>
    );
  // One line for each matched event, with its webhooks. A webhook that is switched off is listed
  // too, marked "(off)", which explains a match whose webhook is not called.
  return (
    <Notice tone="success" icon={<Check size={14} aria-hidden="true" />} stack>
      <span>{tp(matched.length, '{count} event matched', '{count} events matched')}</span>
      {matched.map(({ eventId, trigger, actions }) => (
        <span key={eventId}>
          <code>{trigger}</code> →{' '}
          {actions.length === 0
            ? t('no webhook linked')
            : actions
                .map(({ name, enabled: isOn }) => (isOn ? name : t('{name} (off)', { name })))
                .join(comma())}
        </span>
      ))}
    </Notice>
  );
}

/** Shows what a gift would set off, before anybody sends one. */
export function SimulatorCard() {
  const { saved } = useAppWindow();
  const [gift, setGift] = useState<Gift>({ coins: 50, giftName: 'Rose', user: 'test_gifter' });
  // The gift is stored beside the report because the form can be edited afterwards. If 50 coins
  // were tested and 10 are typed next, the notice still speaks of 50.
  const [result, setResult] = useState<{ report: MatchReport; gift: Gift } | null>(null);
  // Merges the changed field into the gift, so editing the coins keeps the name and the user.
  const change = (fields: Partial<Gift>) => setGift({ ...gift, ...fields });

  // Used by both buttons. The gift is the one from the render in which the button was clicked, so
  // typing during the wait alters neither the request nor the stored result.
  async function run(fire: boolean) {
    // The steps run in order: if saved does not succeed, nothing is sent.
    const answer =
      (await saved()) &&
      (await apiPostWithToast('POST /api/triggers/simulate', {
        body: { ...gift, repeatCount: 1, fire },
        failMessage: t('Could not run the test'),
      }));
    // Any failure ends in null, which also takes away the report of an earlier run, so an old
    // result is not mistaken for the new one.
    setResult(answer ? { report: answer.report, gift } : null);
  }

  return (
    <SectionCard
      title={t('Simulator')}
      hintInline={t(
        'Fake a TikTok gift and see which events would match on your live. Dry-run only checks the match; Fire really calls the webhooks.',
      )}
    >
      <div className="sd-line trigger-gift">
        <InlineField label={t('Coins')}>
          <NumberBox
            value={gift.coins}
            min={0}
            onChange={({ target }) => change({ coins: toNumber(target.value) || 0 })}
          />
        </InlineField>
        <InlineField label={t('Gift name')}>
          <input
            className="ui-input"
            value={gift.giftName}
            onChange={({ target }) => change({ giftName: target.value })}
          />
        </InlineField>
        <InlineField label={t('User')}>
          <input
            className="ui-input"
            value={gift.user}
            onChange={({ target }) => change({ user: target.value })}
          />
        </InlineField>
      </div>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary"
          title={t('Check which events would match, without calling anything')}
          onClick={() => run(false)}
        >
          {t('Dry-run')}
        </button>
        <button
          type="button"
          className="ui-btn"
          title={t('Match and really call the linked webhooks')}
          onClick={() => run(true)}
        >
          {t('Fire')}
        </button>
      </div>
      {result && <Report {...result} />}
    </SectionCard>
  );
}
