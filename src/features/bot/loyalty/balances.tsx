/*
 * Shows who has how much currency and lets a balance be raised or lowered. Balances holds the name
 * being looked up, asks for the people that match it and asks again whenever the name changes. The
 * same `ask` is handed to the form and the leaderboard, so a change made in either refreshes the
 * list.
 */
import { useEffect, useState } from 'react';
import { platformLabel } from '#shared/platforms/list.ts';
import { CollapsibleCard, Form, NumberBox, type Told, ToldLine } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';
import { Leaderboard } from './Leaderboard.tsx';
import { platformOf } from './SamePerson.tsx';

function ChangeBalance({ onChanged }: { onChanged: () => void }) {
  const [user, setUser] = useState('');
  const [amount, setAmount] = useState('');
  const [told, setTold] = useState<Told | null>(null);
  const login = user.trim();
  // An empty box gives 0, which the next line refuses, so a blank amount can't be applied. "-50"
  // gives -50 and takes points away.
  const delta = Number(amount);
  const canApply = login !== '' && Number.isFinite(delta) && delta !== 0;

  async function apply() {
    // Clears the last result first, so an old success isn't left standing beside a new failure.
    setTold(null);
    const failMessage = t('Could not adjust points');
    const done = await apiPostWithToast('POST /api/bot/points/adjust', {
      body: { login, delta },
      failMessage,
    });
    // On failure both fields keep their text, ready for another try.
    if (!done) return;
    // Emptying the amount makes `canApply` false again, so pressing Apply twice doesn't pay twice.
    // The username stays for a further correction.
    setAmount('');
    // The message uses the viewer in the answer and not the typed text, which may carry a platform
    // prefix such as `kick:`.
    const { viewer, balance } = done;
    setTold({
      ok: true,
      // Others are called so elsewhere, and points can't be spent everywhere.
      text: t('{name} on {platform} now has {n}.', {
        name: viewer.login,
        platform: platformLabel(platformOf(viewer)),
        n: formatNumber(balance),
      }),
    });
    onChanged();
  }

  return (
    <CollapsibleCard id="loyaltyBalance" title={t('Change a balance')}>
      <Form className="sd-line" onSubmit={() => canApply && apply()}>
        <input
          className="ui-input bot-short"
          autoComplete="off"
          spellCheck={false}
          aria-label={t('Username')}
          placeholder={t('Username')}
          value={user}
          onChange={({ target }) => setUser(target.value)}
        />
        <NumberBox
          className="bot-amount"
          aria-label={t('Amount to add or remove')}
          placeholder={t('100 or -50')}
          step={10}
          value={amount}
          onChange={({ target }) => setAmount(target.value)}
        />
        <button type="submit" className="ui-btn" disabled={!canApply}>
          {t('Apply')}
        </button>
      </Form>
      <ToldLine told={told} />
      <p className="sd-hint">
        {t('A positive amount adds, a negative one takes away. Write kick:ann to mean Ann on Kick.')}
      </p>
    </CollapsibleCard>
  );
}

/** Who has how much, and how to correct it. */
export function Balances() {
  // Kept here and not in the leaderboard, because the request needs the name as well as the box
  // that edits it.
  const [name, setName] = useState('');
  const { value, ask, isAsking } = usePanel(
    () => apiRequest('GET /api/bot/points/people', { query: { n: 20, name } }),
    {},
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: another name is another question.
  useEffect(() => void ask(), [name, ask]);
  // Until the first answer arrives there is no value, and both lists are taken as empty.
  const { top = [], namesakes = [] } = value ?? {};
  return (
    <>
      <ChangeBalance onChanged={ask} />
      <Leaderboard
        top={top}
        namesakes={namesakes}
        isAsking={isAsking}
        name={name}
        setName={setName}
        onChanged={ask}
      />
    </>
  );
}
