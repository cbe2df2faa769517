// Reads the app's own code: the texts that it shows, what was written past the translations, and what imports what.
import { globSync, readFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { parseSync } from 'vite';
import { NAMES } from '../names.ts';

export const ROOT = join(import.meta.dirname, '..', '..');

/** What looks a text up or marks it for later, and which argument is its key. */
const KEY_ARGUMENT: Record<string, number> = { t: 0, msg: 0, translate: 0, tp: 2 };
/** The log, and texts that are meant to stay. */
const KEPT_CALLS = /^(?:console|verbatim)$/;
const KEPT_ELEMENTS = /^(?:code|kbd)$/;
const READ_ATTRIBUTES =
  /^(?:title|aria-label|ariaLabel|placeholder|alt|label|hint|hintInline|summary|confirmTitle|failMessage)$/;

const hasWords = (text: string) => /\p{L}/u.test(text.replace(NAMES, ''));
/** One word may be a code as well; a sentence is always read by somebody. */
const isSentence = (text: string) => /^["“]?[\p{Lu}{].*\s.*[.!?…](?:["”\s]|$)/su.test(text);

/** A text as the code asks for it. */
export interface Use {
  key: string;
  /** The English wording for one; counted texts alone have it. */
  one?: string;
}

export interface Source {
  uses: Use[];
  /** Written past the translations, with their places. */
  strays: string[];
  /** The app's own files that it loads, at once or later. */
  imports: string[];
}

interface Node {
  type: string;
  start: number;
  [member: string]: unknown;
}
const isNode = (value: unknown): value is Node =>
  typeof value === 'object' && value !== null && typeof (value as Node).type === 'string';

/** The names that a call goes by: "console" and "warn". */
const namesOf = (callee: unknown): string[] =>
  !isNode(callee)
    ? []
    : typeof callee.name === 'string'
      ? [callee.name]
      : [callee.object, callee.property].flatMap(namesOf);

/** Whether it looks texts up: `t`, `i18n.t`. */
const isTranslator = (node: unknown): boolean =>
  isNode(node) && /^(?:t|translate)$/.test(namesOf(node).at(-1) ?? '');

/** The other name that somebody gives a translator: the texts that it is handed are found by nobody. */
function otherName(node: Node): string | null {
  const isNamed = /^(?:VariableDeclarator|Property|FunctionDeclaration)$/.test(node.type);
  const name = isNamed ? namesOf(node.id ?? node.key)[0] : undefined;
  const made = node.type === 'FunctionDeclaration' ? node : (node.init ?? node.value);
  if (!name || name === 't' || !isNode(made)) return null;
  const { params, body } = made as { params?: unknown[]; body?: Node };
  const answer = (body?.type === 'BlockStatement' ? (body.body as Node[])[0]?.argument : body) as
    | Node
    | undefined;
  const [text] = answer?.type === 'CallExpression' ? (answer.arguments as Node[]) : [];
  const [given] = namesOf(params?.[0]);
  const passesOn = given !== undefined && text?.name === given && isTranslator(answer!.callee);
  return isTranslator(made) || passesOn ? name : null;
}

/** A sentence with places for values: "Skipped {…}." */
function joined({ quasis }: Node) {
  const parts = (quasis as Node[]).map(literal);
  return hasWords(parts.join('')) ? parts.join('{…}') : '';
}

/** The text of a literal; undefined for one that is put together. */
function literal(node: unknown): string | undefined {
  if (!isNode(node)) return undefined;
  if (node.type === 'Literal') return typeof node.value === 'string' ? node.value : undefined;
  if (node.type === 'JSXText') return (node.value as string).trim();
  if (node.type === 'TemplateElement') return (node.value as { cooked: string }).cooked;
  const quasis = node.type === 'TemplateLiteral' ? (node.quasis as Node[]) : [];
  return quasis.length === 1 ? literal(quasis[0]) : undefined;
}

/** What an argument may turn out to be: one text, or a choice between a few. */
function choices(node: unknown): string[] {
  const text = literal(node);
  // An empty one is what stands in for none.
  if (text !== undefined) return text ? [text] : [];
  return isNode(node) ? [node.consequent, node.alternate, node.left, node.right].flatMap(choices) : [];
}

function isKept({ openingElement }: Node) {
  const { name, attributes } = openingElement as { name: Node; attributes: Node[] };
  const saysNo = ({ name, value }: Node) => (name as Node)?.name === 'translate' && literal(value) === 'no';
  return KEPT_ELEMENTS.test(String(name.name)) || attributes.some(saysNo);
}

/** The path of an import from the root; nothing for packages. */
function resolved(file: string, request: string) {
  if (request.startsWith('#shared/')) return request.replace('#', 'src/');
  return request.startsWith('.') ? posix.join(posix.dirname(file), request) : undefined;
}

function importsOf(file: string, code: string, { module }: ReturnType<typeof parseSync>) {
  const requests = [
    ...module.staticImports
      .filter(({ entries }) => entries.length === 0 || entries.some(({ isType }) => !isType))
      .map(({ moduleRequest }) => moduleRequest.value),
    ...module.staticExports
      .flatMap(({ entries }) => entries)
      .filter(({ isType }) => !isType)
      .map(({ moduleRequest }) => moduleRequest?.value),
    ...module.dynamicImports.map(({ moduleRequest: { start, end } }) => code.slice(start + 1, end - 1)),
  ];
  return [...new Set(requests.map(request => (request ? resolved(file, request) : undefined)))].filter(
    path => path !== undefined,
  );
}

export function readSource(file: string, code = readFileSync(join(ROOT, file), 'utf8')): Source {
  const uses: Use[] = [];
  const strays: string[] = [];

  function stray(node: Node, text: string) {
    strays.push(`${file}:${code.slice(0, node.start).split('\n').length}: ${text}`);
  }

  /** `kept`: what stands here is not to be translated. */
  function visit(value: unknown, kept: boolean) {
    if (Array.isArray(value)) for (const item of value) visit(item, kept);
    if (!isNode(value) || /^(?:Import|TS(?!As|Sat|Non))/.test(value.type)) return;
    const text = literal(value);
    const other = otherName(value);
    if (other) stray(value, `${other}: call it "t"`);
    if (text !== undefined) {
      if (!kept && (value.type === 'JSXText' ? hasWords(text) : isSentence(text))) stray(value, text);
    } else if (value.type === 'TemplateLiteral') {
      if (!kept && isSentence(joined(value))) stray(value, joined(value));
      visit(value.expressions, kept);
    } else if (value.type === 'CallExpression' || value.type === 'NewExpression') {
      const names = namesOf(value.callee);
      const key = KEY_ARGUMENT[names.at(-1) ?? ''];
      const given = value.arguments as unknown[];
      const ones = names.at(-1) === 'tp' ? choices(given[1]) : [];
      if (key !== undefined) {
        uses.push(
          ...choices(given[key]).map((text, at) => ({ key: text, ...(ones[at] && { one: ones[at] }) })),
        );
        // It may be marked inside, as in t(msg('…')).
        visit(given[key], true);
      }
      const others = key === undefined ? [value.callee, ...given] : given.slice(key + 1);
      visit(others, kept || names.some(name => KEPT_CALLS.test(name)));
    } else if (value.type === 'JSXAttribute' && literal(value.value) !== undefined) {
      const own = literal(value.value)!;
      const isRead = READ_ATTRIBUTES.test(String((value.name as Node).name));
      if (!kept && isRead && hasWords(own)) stray(value, own);
    } else {
      const isKeptHere = kept || (value.type === 'JSXElement' && isKept(value));
      for (const member of Object.values(value)) visit(member, isKeptHere);
    }
  }

  const parsed = parseSync(file, code);
  visit(parsed.program, false);
  return { uses, strays, imports: importsOf(file, code, parsed) };
}

/** Every source file by its path from the root. */
export const readSources = (): Map<string, Source> =>
  new Map(
    globSync('{src,desktop}/**/*.{ts,tsx}', { cwd: ROOT })
      .filter(file => !/\.test\.tsx?$/.test(file))
      .map(file => file.replaceAll('\\', '/'))
      .sort()
      .map(file => [file, readSource(file)]),
  );

/** What stays English, or is the streamer's own from the start. */
const ENGLISH = [
  /^src\/shared\/settings\//,
  /^desktop\/store\/load\//,
  // What language models are asked.
  /\/(?:prompt|question)\.ts$/,
  // Pages word it anew.
  /^desktop\/features\/relay\/report\//,
  // Only the log has it.
  /\/whyUpdateFailed\.ts$/,
  // Samples, and what developers run.
  /^desktop\/(?:server\/testMode|shell\/chromium)\//,
];

/** What nobody could translate. */
export const strayTexts = (sources: Map<string, Source>) =>
  [...sources].filter(([file]) => !ENGLISH.some(path => path.test(file))).flatMap(([, { strays }]) => strays);
