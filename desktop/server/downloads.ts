/*
 * Answers the set-up screens' requests for the OBS plugin by turning to the service's website.
 * Descriptions are fetched here and passed on as JSON, while installers are only redirected, so
 * their bytes don't run through the app. The base address is asked for anew on each request.
 */
import type { Express } from 'express';
import { whyInsecure } from '#shared/plainError/index.ts';
import { SITE_HOST } from '#shared/site.ts';
import { askOutside } from '../lib/outside.ts';

interface Deps {
  /** The service's base address, without a slash at its end. */
  website: () => string;
  t: (text: string, values?: Record<string, string | number>) => string;
}

/**
 * These fixed paths bound what `req.path` can add to the website's address.
 */
const DESCRIPTIONS = ['/download/obs-plugin.json', '/download/obs-plugin-mac.json'];
const INSTALLERS = ['/download/obs', '/download/obs-mac'];

/** The set-up screens, shared with the service's website, ask their own address for the OBS plugin. */
export function mountDownloads(app: Express, { website, t }: Deps) {
  app.get(DESCRIPTIONS, async (req, res) => {
    res.set('Cache-Control', 'no-store');
    try {
      const answer = await askOutside(website() + req.path, { timeoutMs: 8000 });
      if (answer.ok) return void res.type('json').send(answer.text);
      // A 404 stays one; another failure, say a 500, becomes 502 and keeps its number in the text.
      res.status(answer.status === 404 ? 404 : 502).json({
        error: t("Sendaro's website answered with an error ({status}).", { status: answer.status }),
      });
    } catch (error) {
      res.status(502).json({
        error:
          whyInsecure(error, SITE_HOST) ??
          t("Can't reach Sendaro's website. Check your internet connection and try again."),
      });
    }
  });

  app.get(INSTALLERS, (req, res) => {
    res.set('Cache-Control', 'no-store').redirect(302, website() + req.path);
  });
}
