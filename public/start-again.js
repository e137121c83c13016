// This stands in the page itself (vite.config.ts): it helps where nothing else of the page has come, because the line
// broke or the server that answers has another build. Pages of the release before still load it as a file.
(function () {
  var counter = 'starts';
  // The page's first style sheet, and no other.
  addEventListener(
    'error',
    function (event) {
      var sheet = event.target;
      if (!sheet.hasAttribute || !sheet.hasAttribute('data-first')) return;
      setTimeout(function () {
        sheet.parentNode.replaceChild(sheet.cloneNode(), sheet);
      }, 2000);
    },
    true,
  );
  function loadAnew() {
    function later() {
      setTimeout(loadAnew, 2000);
    }
    // Without the server the browser, or what stands before the server, would show a page that stays for good.
    fetch(location.href, { method: 'HEAD', cache: 'no-store' }).then(function (answer) {
      if (answer.status < 500) location.reload();
      else later();
    }, later);
  }
  function look() {
    var root = document.getElementById('root');
    // A browser that is too old has no such part any more.
    if (!root) return;
    try {
      if (root.hasAttribute('data-started')) return sessionStorage.removeItem(counter);
      var starts = Number(sessionStorage.getItem(counter)) + 1;
      sessionStorage.setItem(counter, starts);
    } catch (error) {
      if (root.hasAttribute('data-started')) return;
    }
    setTimeout(loadAnew, Math.min(3 * (starts || 3), 30) * 1000);
  }
  // By then each script has run or failed.
  if (document.readyState === 'complete') look();
  else addEventListener('load', look);
})();
