/**
 * Draws a milk carton as SVG and turns it into a data URL usable as an image source. The encoding
 * is needed because the colours contain #, which in a URL would start the fragment and cut the
 * drawing off.
 */
const CAIXA_DE_LEITE = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 130 200">
<path d="M10 22l66-12 44 14v144l-42 24-68-18z" fill="#1554a8"/><path d="M78 28l42-4v144l-42 24z" fill="#0d3d80"/>
<path d="M10 130q34 20 68 2v60l-68-18z" fill="#e9f1fb"/><path d="M78 132q22-16 42 0v36l-42 24z" fill="#c9daf0"/>
<rect x="16" y="2" width="22" height="16" rx="5" fill="#f6c542"/>
<text x="18" y="66" font-family="sans-serif" font-size="22" font-weight="700" fill="#fff">Leite</text>
<text x="18" y="82" font-family="sans-serif" font-size="13" fill="#fff">Integral</text>
<text x="18" y="168" font-family="sans-serif" font-size="14" font-weight="700" fill="#1554a8">1 L</text></svg>`;

/** A product photo as the back end answers it. */
export const FOTO_DO_LEITE = `data:image/svg+xml,${encodeURIComponent(CAIXA_DE_LEITE)}`;
