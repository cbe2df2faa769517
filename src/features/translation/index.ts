/** What a page that translates chat says and asks beside its switch. */
export { TranslatorFields } from './TranslatorFields.tsx';
