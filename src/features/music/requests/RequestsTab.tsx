/*
 * Sets the rules for song requests: the commands, who may ask, how much, and when channel points
 * go back. Every card reads the music settings through the same hook and saves just its own fields
 * with patch, so the cards need no props from the page and see each other's changes. That matters
 * where they touch: the refund card warns about a switch that sits in the commands card. Numbers
 * are shown in seconds or minutes but kept in milliseconds or seconds, and the controls convert
 * both ways. The head sums up whether requests work at all and what is still lacking.
 */
import '../music.css';
import { botCommands, musicCommands } from '#shared/chatCommands/allCommands.ts';
import { musicRequestSource } from '#shared/music/rules.ts';
import { tellsFollowers } from '#shared/roles.ts';
import { WHO_FOLLOWS } from '#shared/whoFollows.ts';
import {
  CollapsibleCard,
  CommandRow,
  DurationInput,
  Field,
  Notice,
  NoticeButton,
  NumberBox,
  SectionCard,
  SelectMenu,
  SwitchRow,
} from '../../../components/controls/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useLive, useSetting } from '../../../live/index.tsx';
import { useConnected } from '../../../live/useConnected.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { SharedSkipNote } from '../../speech/index.ts';
import { AUDIENCES } from '../audiences.ts';
import { requestsStanding } from '../standing.ts';
import { type MusicSettings, useMusic } from '../useMusic.ts';
import { BlockListCard } from './blocks/BlockListCard.tsx';
import { RewardCard } from './reward/RewardCard.tsx';

/** Whether these rules count now. The reward is made on this page; whatever else is missing, on the first one. */
function StandingHead() {
  const { music } = useMusic();
  // What is lacking is taken out of the standing, because the head below gets a shortened list of
  // its own in its place.
  const { lacks, ...standing } = requestsStanding(music, useLive('spotifyAuth'), useConnected());
  const isReward = musicRequestSource(music) === 'redeem';
  // The two conditions are exact opposites, so each lacking thing lands in one list and none is
  // lost. With the reward as the source, those that have a way go to the first list, and all else
  // goes to the second. With any other source, the first list is empty.
  const [ofReward, others] = [
    lacks.filter(({ way }) => isReward && way),
    lacks.filter(({ way }) => !isReward || !way),
  ];
  // The first list is passed on as plain words, without the way, since the cards for it are on
  // this same page. The second isn't spelled out here: it brings up the button to the setup tab,
  // as does having requests switched off.
  return (
    <PageHead
      standing={{ ...standing, lacks: ofReward.map(({ says }) => ({ says })) }}
      action={
        (!music.enabled || others.length > 0) && (
          <button type="button" className="ui-btn" onClick={() => openTab('musicSetup')}>
            {t('Open music setup')}
          </button>
        )
      }
    />
  );
}

function CommandsCard() {
  const { music, patch } = useMusic();
  const bot = useSetting('sendaroBot');
  // One command can have several words, so all of them are laid out flat before they are compared.
  const botWords = botCommands({ sendaroBot: bot }).flatMap(({ words }) => words);
  // Stops at the first music word that the bot also uses, so the notice names one clash at a time.
  // When that one is renamed, the next shows up, and with no clash it is undefined and the notice
  // goes away.
  const taken = musicCommands({ music })
    .flatMap(({ words }) => words)
    .find(word => botWords.includes(word));
  // Request has no switch of its own here, while skip and revoke can each be turned off. Skip can
  // also be kept for mods.
  return (
    <SectionCard title={t('Commands')} hint={t('What viewers type in chat. Each begins with "!".')}>
      <CommandRow
        cmd={t('Request')}
        value={music.commandPlay}
        onChangeName={commandPlay => patch({ commandPlay })}
      />
      <CommandRow
        cmd={t('Skip')}
        value={music.commandSkip}
        onChangeName={commandSkip => patch({ commandSkip })}
        enabled={music.skipEnabled}
        onToggleEnabled={skipEnabled => patch({ skipEnabled })}
        modOnly={music.skipRequiresMod}
        onToggleModOnly={skipRequiresMod => patch({ skipRequiresMod })}
      />
      <CommandRow
        cmd={t('Revoke')}
        value={music.commandRevoke}
        onChangeName={commandRevoke => patch({ commandRevoke })}
        enabled={music.revokeEnabled}
        onToggleEnabled={revokeEnabled => patch({ revokeEnabled })}
      />
      {taken && (
        <Notice tone="warning">
          {t('{word} is also a command of Sendaro Bot, and the bot answers first. Pick another name.', {
            word: taken,
          })}
        </Notice>
      )}
      <SharedSkipNote />
      <SwitchRow
        label={t('Skip songs that were taken back')}
        hint={t(
          "Spotify can't remove a song from its queue. When this is on, the song is skipped as soon as it starts.",
        )}
        checked={music.autoSkipRevoked}
        onChange={autoSkipRevoked => patch({ autoSkipRevoked })}
      />
    </SectionCard>
  );
}

/** Where the chat itself doesn't say who follows. */
function FollowersNote() {
  const { platforms } = useMusic().music;
  // Chats that are switched off don't count, so the warning shows if at least one chat in use
  // can't tell who follows. The Twitch line is decided apart from this, so both can show at once.
  const isSilent = Object.entries(platforms).some(([chat, isOn]) => isOn && !tellsFollowers(chat));
  return (
    <>
      {platforms.twitch && (
        <p className="sd-hint">{t('On Twitch, everyone in chat counts as a follower.')}</p>
      )}
      {isSilent && <Notice tone="warning">{t(WHO_FOLLOWS)}</Notice>}
    </>
  );
}

function AudienceCard() {
  // AUDIENCES is a Map from the saved value to its label, and the menu lists it in the order it
  // was filled. A saved value that isn't in it leaves the card's summary blank. The explicit
  // switch is a separate setting and holds whoever may ask.
  const { music, patch } = useMusic();
  return (
    <CollapsibleCard
      id="musicWho"
      title={t('Who can ask')}
      summary={t(AUDIENCES.get(music.audience) ?? '')}
      hint={t('For the commands in chat. Whoever redeems the reward can ask.')}
    >
      <SelectMenu
        size="md"
        ariaLabel={t('Who can ask')}
        value={music.audience}
        options={[...AUDIENCES].map(([value, label]) => ({ value, label: t(label) }))}
        onChange={audience => patch({ audience })}
      />
      {music.audience === 'followers' && <FollowersNote />}
      <SwitchRow
        label={t('Allow explicit songs')}
        checked={music.allowExplicit}
        onChange={allowExplicit => patch({ allowExplicit })}
      />
    </CollapsibleCard>
  );
}

/**
 * The settings that hold a number of songs. In each of them 0 stands for no limit, so 0 must stay
 * a value that can be entered.
 */
type Count = 'maxQueuePerUser' | 'maxQueueOverall' | 'maxPerStreamPerUser' | 'maxPerStreamOverall';
const MOST_SONGS = 1000;

interface SecondsProps {
  label: string;
  hint?: string;
  /**
   * Just the settings that are kept in milliseconds, since the box divides and multiplies by 1000.
   * A setting kept in seconds, such as maxDurationSec, would come out wrong here.
   */
  name: 'cooldownMs' | 'externalSkipThresholdMs';
  /**
   * The lower and upper ends are in seconds, like the number in the box, and not in the
   * milliseconds that are saved.
   */
  min: number;
  max: number;
}

function Seconds({ label, hint, name, min, max }: SecondsProps) {
  const { music, patch } = useMusic();
  // A saved 15000 shows as 15, and typing 20 saves 20000. Rounding is for display alone: a saved
  // 1500 shows as 2 but stays 1500 until the box is changed.
  return (
    <Field label={label} hint={hint}>
      <NumberBox
        deferred
        min={min}
        max={max}
        value={Math.round(music[name] / 1000)}
        onChange={({ target }) => patch({ [name]: target.valueAsNumber * 1000 })}
      />
    </Field>
  );
}

function LimitsCard() {
  const { music, patch } = useMusic();
  // A plain function and not a component: it is called while the card renders and shares its music
  // and patch. The name picks both the value shown and the field saved, and a typed 2.7 is cut to
  // 2, since songs are counted whole.
  const count = (name: Count, label: string) => (
    <Field label={label}>
      <NumberBox
        deferred
        min={0}
        max={MOST_SONGS}
        value={music[name]}
        onChange={({ target }) => patch({ [name]: Math.trunc(target.valueAsNumber) })}
      />
    </Field>
  );
  // The longest song is kept in seconds, but its input works in minutes: 330 is handed over as 5.5
  // and comes back as 330. Rounding on the way back keeps whole seconds when the minutes are a
  // fraction such as a third.
  return (
    <CollapsibleCard
      id="musicLimits"
      title={t('Limits')}
      hintInline={t("0 means no limit. Your own requests aren't limited.")}
    >
      <div className="music-numbers">
        {count('maxQueuePerUser', t('Waiting songs per viewer'))}
        {count('maxQueueOverall', t('Waiting songs in all'))}
        {count('maxPerStreamPerUser', t('Songs per viewer and stream'))}
        {count('maxPerStreamOverall', t('Songs per stream'))}
        <Seconds
          name="cooldownMs"
          min={0}
          max={3 * 3600}
          label={t('Seconds between two requests from the same viewer')}
        />
      </div>
      <Field
        label={t('Longest song')}
        hint={t('If the same song has a shorter version, that one is added instead.')}
      >
        <DurationInput
          units={['seconds', 'minutes']}
          max={60}
          minutes={music.maxDurationSec / 60}
          onChange={minutes => patch({ maxDurationSec: Math.round(minutes * 60) })}
        />
      </Field>
    </CollapsibleCard>
  );
}

function RefundsCard() {
  const { music, patch } = useMusic();
  // The type lets in just the settings whose name starts with redeemRefund, so a mistyped name or
  // some other setting won't compile. The name is used both to read the switch and to save it.
  const refund = (name: keyof MusicSettings & `redeemRefund${string}`, label: string, hint?: string) => (
    <SwitchRow label={label} hint={hint} checked={music[name]} onChange={on => patch({ [name]: on })} />
  );
  // The notice about free songs needs both conditions: points go back on a revoke, and revoked
  // songs aren't skipped. Its button turns on the same setting as the switch in the commands card,
  // which makes the notice disappear. The threshold in seconds shows just while refunds for skips
  // in Spotify are on, but its saved value is kept when it is hidden.
  return (
    <CollapsibleCard
      id="musicRefunds"
      title={t('Refunds [points]')}
      hint={t(
        'When channel points go back to the viewer. Where a switch is off, skipped songs count as played, and the others wait for you on the Redeems page.',
      )}
      hintInline={
        music.redeemManaged ? undefined : t('Only for a reward that Sendaro made: you can make it below.')
      }
    >
      {refund('redeemRefundOnFailure', t("The song can't be added"))}
      {refund('redeemRefundOnRevoke', t('The viewer takes it back'))}
      {music.redeemRefundOnRevoke && !music.autoSkipRevoked && (
        <Notice
          tone="warning"
          action={
            <NoticeButton isMain onClick={() => patch({ autoSkipRevoked: true })}>
              {t('Skip them')}
            </NoticeButton>
          }
        >
          {t('Songs that were taken back still play, so viewers can have them for free.')}
        </Notice>
      )}
      {refund('redeemRefundOnSkip', t('The skip command skips it'))}
      {refund('redeemRefundOnExternalSkip', t('You skip it in Spotify'))}
      {music.redeemRefundOnExternalSkip && (
        <div className="music-numbers">
          <Seconds
            name="externalSkipThresholdMs"
            min={1}
            // The store ends every number there, and it is kept in milliseconds.
            max={100}
            label={t('Seconds left that count as skipped')}
            hint={t('A song that ends with less than this to play counts as played.')}
          />
        </div>
      )}
    </CollapsibleCard>
  );
}

/** What viewers may ask for, how often, and what it costs them. */
export default function RequestsTab() {
  // The head comes first because it tells whether the rules below count at all. The reward card
  // has to stay on this page, since the head names what the reward lacks without offering a button
  // to it.
  return (
    <>
      <StandingHead />
      <CommandsCard />
      <AudienceCard />
      <LimitsCard />
      <RefundsCard />
      <RewardCard />
      <BlockListCard />
    </>
  );
}
