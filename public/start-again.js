// While servers are updated one after the other, one may not have the first files of the page that another has sent.
(function () {
  var counter = 'starts';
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
    setTimeout(function () { location.reload(); }, Math.min(3 * (starts || 3), 30) * 1000);
  }
  // By then each script has run or failed.
  if (document.readyState === 'complete') look();
  else addEventListener('load', look);
})();
