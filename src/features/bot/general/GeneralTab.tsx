/*
 * Lays out the bot's general tab: header, feature cards and further settings in one column, the
 * bot's newest lines in the other. GeneralTab asks for the bot's moderator status on Twitch, and
 * useChats turns that answer into the chat states that the header, the cards and the further
 * settings share. That way they agree on where the bot can answer. More adds a one-line summary to
 * each topic, so its state can be read without opening it.
 */
import '../parts/parts.css';
import './general.css';
import { creditText } from '#shared/settings/usualWords.ts';
import { SelectMenu } from '../../../components/controls/index.ts';
import { msg, t, viewerWords } from '../../../i18n/index.ts';
import { usePanel } from '../../../live/panel.ts';
import { apiRead } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { usePoll } from '../../../services/usePoll.ts';
import { useMask } from '../../streamerMode/index.ts';
import { BOT_ACCOUNT, optionsOf } from '../parts/choices.ts';
import { MoreSettings } from '../parts/MoreSettings.tsx';
import { BotRow } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { AccountCopy, accountSummary } from './AccountCopy.tsx';
import { CreditLine } from './CreditLine.tsx';
import { FeatureCards } from './FeatureCards.tsx';
import { Header } from './Header.tsx';
import { NewestLines } from './NewestLines.tsx';
import { hasRate, rateOf } from './rates.ts';
import { rateText, SpeedLimits } from './SpeedLimits.tsx';
import { type Chats, useChats } from './useChats.ts';

/** The app reads Twitch's list of moderators no more often. */
const ASK_MOD_MS = 15_000;
/**
 * Fallback for the /mod command while the status answer is missing or carries an empty login.
 */
const SHARED_BOT = 'sendarogg';

/**
 * The values are what gets saved as bot.account. More compares that with 'bot' to word its
 * summary, so a changed value has to be changed there too.
 */
const ACCOUNTS = [
  BOT_ACCOUNT,
  { value: 'broadcaster', label: msg('Broadcaster (you)'), hint: msg('Posts as your own channel account.') },
] as const;

/**
 * The hints are fixed text and stay the same for either choice in the menu.
 */
function WhoPosts() {
  const { bot, patch } = useBot();
  return (
    <>
      <BotRow label={t('Bot posts as')}>
        <SelectMenu
          size="md"
          value={bot.account}
          options={optionsOf(ACCOUNTS)}
          onChange={account => patch({ account })}
        />
      </BotRow>
      <p className="sd-hint">
        {t(
          'On Twitch, Sendaro Bot posts as sendarogg. It needs to be a mod once: type /mod sendarogg in your Twitch chat. Until then, replies come from your own account.',
        )}
      </p>
      <p className="sd-hint">
        {t(
          "Kick and YouTube don't allow a separate bot name, so replies there always come from your own account.",
        )}
      </p>
      <p className="sd-hint">{t('Moderation, clips and ads always use your own account.')}</p>
    </>
  );
}

/**
 * Takes the chat states as a prop, because working them out again here would need the moderator
 * answer a second time.
 */
function More({ chats: { chats, answering, isChecking, talk } }: { chats: Chats }) {
  const { bot } = useBot();
  // One reading feeds the summary, the warning mark and the body of the account topic. It can
  // still be missing, which is why the error is looked up with an optional chain.
  const { value: cloud } = usePanel(() => apiRead('GET /api/bot/cloud'), {});
  const mask = useMask('email');
  // Chats that the bot can only read never post, so a speed limit means nothing there; the others
  // must also have a rate of their own. The same list makes the summary and the body, so both name
  // the same platforms.
  const limited = chats.filter(({ id, state }) => state !== 'readonly' && hasRate(id));
  const posters =
    bot.account === 'bot'
      ? t('sendarogg on Twitch, your own account on Kick and YouTube')
      : t('Your own account everywhere');
  // The first summary stays empty while chats are being checked, so that nobody is told to sign in
  // before the answer is known.
  return (
    <MoreSettings
      topics={[
        {
          title: t('Who posts'),
          summary: isChecking ? '' : answering.length > 0 ? posters : t('Sign in to a chat first'),
          body: <WhoPosts />,
        },
        {
          title: t('Speed limits'),
          summary: limited
            .map(({ id, label }) => `${label} ${rateText(rateOf(bot.rateLimits, id))}`)
            .join(' · '),
          body: <SpeedLimits chats={limited} />,
        },
        {
          title: t('Spread the word'),
          summary: bot.creditLine.enabled
            ? t('On: "{text}" once per stream', { text: creditText(viewerWords) })
            : t('Off'),
          body: <CreditLine talk={talk} />,
        },
        {
          title: t('Saved to your account'),
          summary: accountSummary(cloud, mask),
          warns: Boolean(cloud?.error),
          body: <AccountCopy cloud={cloud} />,
        },
      ]}
    />
  );
}

export default function GeneralTab() {
  const { platforms } = useBot().bot;
  // The moderator status feeds useChats below, where a Twitch chat can turn from "mod" to "ok"
  // once the answer says that the bot was made a moderator.
  const { value: mod, ask } = useAnswer(() => apiRead('GET /api/bot/twitch-mod', { query: { ask: '1' } }));
  // Polls only while the bot is switched on for Twitch; otherwise null stands in for the interval.
  usePoll(ask, platforms.twitch ? ASK_MOD_MS : null);
  const chats = useChats(mod);
  return (
    <div className="panel-columns roomy">
      <div>
        <Header chats={chats} botLogin={mod?.login || SHARED_BOT} />
        <FeatureCards talk={chats.talk} />
        <More chats={chats} />
      </div>
      <div>
        <NewestLines />
      </div>
    </div>
  );
}
