/*
 * Lets the streamer pick a cleanup level, see what its rules come to, and change single ones. The
 * Twitch rules stand for all chats when reading, and edits go out through patchAll. From those
 * rules levelOf yields a level and whether they match it exactly, which steers the badge, the
 * status line and the button back to the level. RulesSummary and RulesPanel take turns: the
 * summary is hidden while the panel is open.
 */
import { Check, Feather, Scale, ShieldCheck, X } from 'lucide-react';
import { useState } from 'react';
import { ChoiceCards } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSpeech } from '../useSpeech.ts';
import { CLEANUP_LEVELS, CLEANUP_RULES, levelOf, levelPatch, type Rules } from './cleanup.ts';
import { StepCard } from './parts.tsx';
import { RulesPanel } from './RulesPanel.tsx';
import { TryMessage } from './TryMessage.tsx';

/**
 * Indexed by the ids in CLEANUP_LEVELS, so a new level needs an entry here as well.
 */
const ICONS = { light: Feather, balanced: Scale, strict: ShieldCheck };

/**
 * With no saved limit the phrase uses 200. truncateLong decides whether a longer message is cut
 * there or skipped whole.
 */
function lengthPhrase({ maxLength = 200, truncateLong }: Rules) {
  // Zero or less means no length limit, so there is no phrase for it.
  if (maxLength <= 0) return null;
  return truncateLong
    ? t('Cuts messages at {n} letters', { n: maxLength })
    : t('Skips messages over {n} letters', { n: maxLength });
}

/** What the rules come to, at a glance. */
function RulesSummary({ rules }: { rules: Rules }) {
  // The two filters split the same list by the same test, so each rule appears once, either
  // checked or crossed out.
  const on = CLEANUP_RULES.filter(({ isOn }) => isOn(rules));
  const off = CLEANUP_RULES.filter(({ isOn }) => !isOn(rules));
  const length = lengthPhrase(rules);
  // The length phrase goes last among the active ones and is dropped when null. The translated
  // texts become keys below, so two rules should not share the same wording.
  const phrases = [...on.map(({ does }) => t(does)), ...(length ? [length] : [])];
  return (
    <ul className="rules-summary">
      {phrases.map(text => (
        <li key={text}>
          <Check size={13} aria-hidden="true" />
          {text}
        </li>
      ))}
      {off.map(({ id, does }) => (
        <li key={id} data-off>
          <X size={13} aria-label={t('Off')} />
          {t(does)}
        </li>
      ))}
    </ul>
  );
}

export function CleanupCard() {
  const { tts, patchAll } = useSpeech();
  const [open, setOpen] = useState(false);
  const rules: Rules = tts.twitch ?? {};
  // A level comes back even for an edited mix, so there is still a card to highlight and a level
  // to return to.
  const { level, isExact } = levelOf(rules);
  // Fills the placeholders of all the status texts; a text that doesn't use a number ignores it.
  const counts = {
    on: CLEANUP_RULES.filter(({ isOn }) => isOn(rules)).length,
    all: CLEANUP_RULES.length,
    level: t(level.label),
  };

  function badgeOf(id: string) {
    // Checked first, so an edited balanced level shows Edited in place of Recommended. With an
    // untouched level, balanced keeps its recommendation even if another card is selected.
    if (!isExact && id === level.id) return { text: t('Edited'), tone: 'accent' } as const;
    return id === 'balanced' ? ({ text: t('Recommended'), tone: 'success' } as const) : undefined;
  }

  // Choosing a card and going back to the level both write levelPatch. The find in onChange can't
  // miss, as the card values come from the same CLEANUP_LEVELS array.
  return (
    <StepCard
      step={3}
      title={t('How much to clean up messages')}
      note={t('Pick a level. You can still change any single rule.')}
    >
      <ChoiceCards
        label={t('How much to clean up messages')}
        value={level.id}
        choices={CLEANUP_LEVELS.map(({ id, label, note }) => ({
          value: id,
          icon: ICONS[id],
          title: t(label),
          note: t(note),
          badge: badgeOf(id),
        }))}
        onChange={id => patchAll(levelPatch(CLEANUP_LEVELS.find(one => one.id === id)!))}
      />
      <div className="sd-line rules-status">
        <span role="status">
          {isExact
            ? t('{level}: {on} of {all} rules on', counts)
            : t('Your own mix: {on} of {all} rules on', counts)}
        </span>
        {!isExact && (
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            onClick={() => patchAll(levelPatch(level))}
          >
            {t('Back to {level}', counts)}
          </button>
        )}
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          aria-expanded={open}
          onClick={() => setOpen(!open)}
        >
          {open ? t('Hide rules') : t('Change single rules')}
        </button>
      </div>
      {!open && <RulesSummary rules={rules} />}
      <Collapse show={open}>
        <RulesPanel rules={rules} change={patchAll} />
      </Collapse>
      <TryMessage rules={rules} />
    </StepCard>
  );
}
