// Browsers older than those for which the game is built can't read it, so this speaks the language of 2009.
(function () {
  // One missing feature is enough to go on to the message. Asking for a property that doesn't
  // exist gives undefined and no error, so the test itself runs in old browsers.
  if (Object.hasOwn && Array.prototype.at && window.structuredClone && window.HTMLDialogElement) return;
  var texts = {
    en: 'This phone is too old for the game. Play on another phone of your team.',
    nl: 'Deze telefoon is te oud voor het spel. Speel op een andere telefoon van je team.',
    de: 'Dieses Handy ist zu alt für das Spiel. Spielt auf einem anderen Handy eures Teams.',
    fr: 'Ce téléphone est trop ancien pour le jeu. Jouez sur un autre téléphone de votre équipe.',
    es: 'Este teléfono es demasiado antiguo para el juego. Jugad con otro teléfono de vuestro equipo.',
    it: 'Questo telefono è troppo vecchio per il gioco. Giocate con un altro telefono della squadra.',
    pt: 'Este telemóvel é demasiado antigo para o jogo. Joguem noutro telemóvel da vossa equipa.',
    zh: '这部手机太旧，无法运行游戏。请使用队友的手机参加。',
  };
  // Keeps the language without its region: "nl-BE" gives "nl". A language without a text here,
  // such as "sv", gets the English one.
  var language = (navigator.language || 'en').slice(0, 2);
  var text = document.createElement('p');
  text.className = 'first-paint';
  text.setAttribute('role', 'alert');
  text.textContent = texts[language] || texts.en;
  // Empties the page first, so that the message stands there alone.
  document.body.innerHTML = '';
  document.body.appendChild(text);
})();
