// Safari before 16.4 can read nothing of the app, and would show an empty page. This it can.
{
  // Keyed by the first two letters of the browser's language, so a new entry needs a two-letter
  // key.
  const SENTENCES = {
    de: 'Aktualisiere dieses Gerät auf iOS 16.4 oder neuer, um diese Seite zu sehen.',
    en: 'Update this device to iOS 16.4 or newer to see this page.',
    es: 'Actualiza este dispositivo a iOS 16.4 o posterior para ver esta página.',
    fr: 'Mets cet appareil à jour vers iOS 16.4 ou plus récent pour voir cette page.',
    it: 'Aggiorna questo dispositivo a iOS 16.4 o successivo per vedere questa pagina.',
    ja: 'このページを表示するには、この端末をiOS 16.4以降にアップデートしてください。',
    ko: '이 페이지를 보려면 이 기기를 iOS 16.4 이상으로 업데이트하세요.',
    pl: 'Zaktualizuj to urządzenie do iOS 16.4 lub nowszego, aby zobaczyć tę stronę.',
    pt: 'Atualize este dispositivo para o iOS 16.4 ou mais recente para ver esta página.',
    ru: 'Обнови это устройство до iOS 16.4 или новее, чтобы увидеть эту страницу.',
    tr: 'Bu sayfayı görmek için bu cihazı iOS 16.4 veya daha yenisine güncelle.',
    zh: '請將這台裝置更新到 iOS 16.4 或以上版本，才能看到這個頁面。',
  };
  // A lookbehind, kept as a string: written as a regex literal it would be a syntax error in an
  // older browser, and none of this script would run.
  const NEEDED = '(?<=a)b';
  try {
    new RegExp(NEEDED);
  } catch {
    const root = document.getElementById('root');
    // 'pt-BR' is cut to 'pt' and finds its sentence; 'nl' has none and gets the English one.
    root.textContent = SENTENCES[navigator.language.slice(0, 2)] || SENTENCES.en;
    root.style.cssText = 'padding: 2em; background: white; color: black; font: 20px sans-serif';
  }
}
