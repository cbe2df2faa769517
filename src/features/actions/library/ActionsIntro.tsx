/*
 * Fills the place of the list while there are no actions: it explains what an action is with a
 * drawn example, offers starters to add with one click, and has buttons to begin from nothing or
 * to import. It keeps no state and changes nothing itself; each button only calls back to the
 * parent. The example is a single image to screen readers, with one label for the whole sentence.
 * The hint about simple commands at the end appears only if placeOf finds a place for them.
 */
import { ArrowRight, BellRing, MessageCircle, Plus, Users } from 'lucide-react';
import { withName } from '../../../components/controls/index.ts';
import { placeOf } from '../../../components/nav/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import type { Starter } from '../starters.ts';

interface ActionsIntroProps {
  /**
   * Names and summaries are translated here while drawing, so they have to arrive untranslated.
   * The ids are the React keys and must differ from each other. An empty list leaves the heading
   * and its hint standing over an empty grid.
   */
  starters: readonly Starter[];
  /**
   * Gets the whole starter, not just its id. Making an action of it, and leaving it switched off
   * where details are missing as the hint promises, is up to the parent.
   */
  onUse: (starter: Starter) => void;
  onStart: () => void;
  onImport: () => void;
}

/** What an action is, drawn: a rule with two halves. */
const Example = () => (
  <div
    className="intro-example"
    role="img"
    aria-label={t('Example action: when someone raids you, shout them out in chat and play an alert')}
  >
    <span>{t('When')}</span>
    <b data-half="when">
      <Users size={15} />
      {t('Someone raids you')}
    </b>
    <ArrowRight size={18} />
    <span>{t('do')}</span>
    <b>
      <MessageCircle size={15} />
      {t('Shout them out in chat')}
    </b>
    <b>
      <BellRing size={15} />
      {t('Play an alert')}
    </b>
  </div>
);

/** In place of the list while it is empty. */
export const ActionsIntro = ({ starters, onUse, onStart, onImport }: ActionsIntroProps) => (
  <section className="actions-intro">
    <h2>{fillSlot(t('Make your stream {x}'), <em>{t('react')}</em>)}</h2>
    <p>
      {t(
        'An action is a rule: when something happens, do something back. You have none yet, so here is what one looks like.',
      )}
    </p>
    <Example />
    <section>
      <h3 className="ui-section-title">{t('Start from one of these')}</h3>
      <p className="sd-hint">
        {t(
          'One click adds it. Ones that need your details (a link, a reward) start switched off until you fill them in.',
        )}
      </p>
      <ul className="starter-grid">
        {starters.map(starter => (
          <li key={starter.id}>
            <b>{t(starter.name)}</b>
            <span className="sd-hint">{t(starter.summary)}</span>
            <button
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              aria-label={withName(t('Use this'), t(starter.name))}
              onClick={() => onUse(starter)}
            >
              <Plus size={14} aria-hidden="true" />
              {t('Use this')}
            </button>
          </li>
        ))}
      </ul>
    </section>
    <div className="sd-line">
      <span>{t('Know what you want?')}</span>
      <button type="button" className="ui-btn" onClick={onStart}>
        {t('Start from scratch')}
      </button>
      <button type="button" className="ui-btn-secondary" onClick={onImport}>
        {t('Import')}
      </button>
    </div>
    {placeOf('sendaroBotCommands') && (
      <p className="sd-hint">
        {t(
          'Just a !command that replies, or a message every few minutes? Sendaro Bot → Commands and Timers do that in fewer clicks.',
        )}
      </p>
    )}
  </section>
);
