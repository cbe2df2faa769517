/*
 * Lays out sample widgets in fixed states: address fields, banners, check rows, platform marks,
 * logos and a reward form. Widgets that need a current value sit inside Held, whose render
 * function receives the value and a setter, so they can be operated without any server.
 * SomeSwatches uses the same pattern to give its children a colour context with a fixed list of
 * recent colours and a saved list that can grow and shrink.
 */
import type { ReactNode } from 'react';
import { SectionCard, SwatchesContext } from '../../../src/components/controls/index.ts';
import { LogoMark, LogoTile } from '../../../src/components/motion/index.ts';
import { NEW_REWARD, RewardForm } from '../../../src/components/rewards/index.ts';
import {
  CheckRow,
  CopyField,
  ErrorBanner,
  InfoBanner,
  LanguageSelect,
  PlatformMark,
  SiteLink,
} from '../../../src/components/widgets/index.ts';
import { t } from '../../../src/i18n/index.ts';
import { RELAY_PLATFORM_IDS, RETIRED } from '../../../src/shared/relay/platforms/index.ts';
import { Held } from './States.tsx';

/**
 * One row for each level used here. The titles double as React keys, so two rows must not share
 * one. Only the title goes through t; the detail is spread into CheckRow as it stands.
 */
const CHECKS = [
  { level: 'warn', title: 'Connecting…', detail: 'Your changes are saved.' },
  { level: 'ok', title: 'Connected', detail: '' },
  { level: 'fix', title: 'Error', detail: 'Twitch asks you to sign in again.' },
  { level: 'tip', title: 'Live', detail: '' },
] as const;
/**
 * Ids drawn after the relay platforms and the retired ones. All three lists end up in one keyed
 * list, so an id added here must not occur in the other two.
 */
const OTHERS = ['streamlabs', 'streamelements', 'tipeee', 'fourthwall', 'obs', 'elsewhere'];

export function Widgets() {
  return (
    <section>
      <h2>Widgets</h2>
      <div className="cards">
        <SectionCard>
          <CopyField label="Address" value="rtmp://127.0.0.1:1935/live" />
          <CopyField label="Stream key" value="sk_live_4f9a0c27d1" secret copyText />
          <CopyField name="code" value="" />
          <InfoBanner>{t('Your changes are saved.')}</InfoBanner>
          <ErrorBanner>{t('Twitch asks you to sign in again.')}</ErrorBanner>
        </SectionCard>
        <SectionCard>
          <ul className="sd-checks">
            {CHECKS.map(({ title, ...check }) => (
              <CheckRow key={title} title={t(title)} {...check} />
            ))}
          </ul>
          <Held start="auto">
            {(value, set) => (
              <LanguageSelect value={value} auto app onChange={set as (value: string) => void} />
            )}
          </Held>
          <div className="line">
            {[...RELAY_PLATFORM_IDS, ...Object.keys(RETIRED), ...OTHERS].map(id => (
              <PlatformMark key={id} platform={id} label={id} />
            ))}
          </div>
          <Held start={NEW_REWARD}>
            {(draft, set) => <RewardForm draft={draft} withStatus onChange={set} />}
          </Held>
          <div className="line">
            <LogoMark size={14} />
            <LogoMark size={18} />
            <LogoMark size={48} />
            <LogoTile size={28} />
            <LogoTile size={38} />
            <SiteLink to="/dashboard">{t('Connect')}</SiteLink>
          </div>
        </SectionCard>
      </div>
    </section>
  );
}

/** Colours that a streamer has used and saved, as the main window hands them to every colour field. */
export const SomeSwatches = ({ children }: { children: ReactNode }) => (
  <Held<readonly string[]> start={['#7c6cff', '#ff8cc380']}>
    {(saved, set) => (
      <SwatchesContext
        value={{
          recent: [
            '#34d399',
            '#fbbf24',
            '#fb7185',
            '#60a5fa',
            '#f472b6',
            '#22d3ee',
            '#ffffff',
            '#0b0c1a',
            '#25274a',
          ],
          saved,
          // A new colour goes to the front: adding #34d399 to the start list gives #34d399,
          // #7c6cff, #ff8cc380.
          add: color => set([color, ...saved]),
          // Strings are compared exactly, so the colour must be spelled as it was saved, with the
          // same case and alpha digits.
          remove: color => set(saved.filter(one => one !== color)),
        }}
      >
        {children}
      </SwatchesContext>
    )}
  </Held>
);
