/*
 * Puts the usage report functions on the window for tests to call.
 */
import * as usage from '../../src/services/usageReports.ts';

Object.assign(window, { usage });
