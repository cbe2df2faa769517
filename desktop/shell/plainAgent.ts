/**
 * How the browser inside the shell would call itself on its own. Sites look for the names of a shell and an app, and for
 * a version as exact as no browser tells it, and treat such a visitor as a robot.
 */
export const plainAgent = (userAgent: string) =>
  userAgent
    .replace(/ (?!AppleWebKit\/|Chrome\/|Safari\/)[^\s()/]+\/\S+/g, '')
    .replace(/(Chrome\/\d+)\S*/, '$1.0.0.0');
