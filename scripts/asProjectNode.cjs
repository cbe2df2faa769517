// Loaded into npm while it installs. npm leaves out native parts that the Node it runs in is too old for, but they
// will run in the project's own: it is told that one's version.
const { packages } = require('../package-lock.json');

Object.defineProperty(process, 'version', { value: `v${packages['node_modules/node'].version}` });
