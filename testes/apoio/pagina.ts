/** jsdom lays nothing out, so it has nothing to scroll. Browsers answer a promise, which no effect may return. */
if (typeof Element !== 'undefined') {
  Element.prototype.scrollIntoView ??= () => Promise.resolve() as unknown as undefined;
}
