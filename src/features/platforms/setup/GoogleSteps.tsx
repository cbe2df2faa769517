/*
 * Holds the instructions for making a Google project as data, to be shown in array order. Titles
 * and button texts are only marked with msg, and whoever renders them passes them through t. Each
 * body is a function that calls t when it runs, so no text is translated while the module loads.
 * Two small helpers put a link or a bold name into the {x} of a translated sentence, which lets
 * each language place it where its grammar wants it.
 */
import type { ReactNode } from 'react';
import { msg } from '#shared/msg.ts';
import { ExternalLink, fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { GOOGLE_CONSOLE_PAGES } from '../outsidePages.ts';

/**
 * Expects sentence and name to be translated already, and sentence to contain {x}. The type of
 * page admits only keys of GOOGLE_CONSOLE_PAGES, so a misspelt page fails the type check instead
 * of giving a dead link.
 */
const link = (sentence: string, page: keyof typeof GOOGLE_CONSOLE_PAGES, name: string) => (
  <p>{fillSlot(sentence, <ExternalLink href={GOOGLE_CONSOLE_PAGES[page]}>{name}</ExternalLink>)}</p>
);
/** What the streamer clicks or chooses on Google's pages. */
const choice = (sentence: string, name: string) => fillSlot(sentence, <b>{name}</b>);

export interface GoogleStep {
  /**
   * Must differ between steps, because GoogleProject uses it as the React key.
   */
  title: string;
  body: () => ReactNode;
  /** What the button says that leads on. */
  done: string;
}

/** How a streamer makes a Google project. What comes of it is pasted in a last step. */
export const GOOGLE_STEPS: readonly GoogleStep[] = [
  {
    title: msg('Create a Google project'),
    body: () => (
      <>
        {link(t('Open {x} and sign in with any Google account.'), 'project', t("Google's new project page"))}
        <p>
          {choice(
            t(
              "Name it anything, like “My Stream”, and click {x}. Wait a few seconds until Google says it's ready.",
            ),
            t('Create'),
          )}
        </p>
      </>
    ),
    done: msg('I created the project'),
  },
  {
    title: msg('Turn on YouTube for it'),
    // Speaks of the project "you just made", so this entry has to stay after the one that creates
    // it.
    body: () => (
      <>
        {link(t('Open {x}.'), 'youtubeApi', t('the YouTube Data API page'))}
        <p>
          {choice(
            t('Check that the project name at the top is the one you just made, then click {x}.'),
            t('Enable'),
          )}
        </p>
      </>
    ),
    done: msg('Turned on'),
  },
  {
    title: msg('Set up the sign-in page'),
    body: () => (
      <>
        {link(t('Open {x} and click Get started.'), 'overview', t("Google's sign-in setup"))}
        <ul>
          <li>{t('App name: anything, like “My Stream”. Support email: yours.')}</li>
          <li>{choice(t('Audience: {x}.'), t('External [google]'))}</li>
          <li>{t('Contact email: yours. Tick the agreement and click Create.')}</li>
        </ul>
        {link(
          t(
            'Then open {x}, click Publish app, and Confirm. Skip this and Google signs you out of YouTube every 7 days.',
          ),
          'audience',
          t('the Audience page'),
        )}
      </>
    ),
    done: msg('Published [done]'),
  },
  {
    title: msg('Make your sign-in key'),
    // Ends with the window left open because GoogleKeyForm, shown next, asks for both values to be
    // copied from it. An entry added after this one would come between the two.
    body: () => (
      <>
        {link(t('Open {x} and click Create client.'), 'clients', t('the Clients page'))}
        <ul>
          <li>{choice(t('Application type: {x} (not Web application).'), t('Desktop app'))}</li>
          <li>{t('Name: anything. Click Create.')}</li>
        </ul>
        <p>
          {t('Google then shows a Client ID and a Client secret. Leave that window open for the next step.')}
        </p>
      </>
    ),
    done: msg('Key made'),
  },
];
