/*
 * Puts the request, event stream, translation and usage functions on the window for tests to call;
 * it draws nothing.
 */
import { t } from '../../src/i18n/index.ts';
import { apiRequest } from '../../src/services/api.ts';
import { openEventStream } from '../../src/services/eventStream.ts';
import * as usage from '../../src/services/usageReports.ts';

const services = { apiRequest, openEventStream, t, ...usage };
Object.assign(window, { services });

declare global {
  interface Window {
    services: typeof services;
  }
}
