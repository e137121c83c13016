// The app calls this object by its name.
const World = {
  shown: '',

  /** Lays a picture over the one of that name, as high as it, wherever the camera finds it. */
  createOverlays(wtcUrl, arItemName, augmentationUrl) {
    const wanted = JSON.stringify([wtcUrl, arItemName, augmentationUrl]);
    if (World.shown === wanted) return;
    World.shown = wanted;
    const onError = message => console.warn(message);
    const tracker = new AR.ImageTracker(new AR.TargetCollectionResource(wtcUrl, { onError }), { onError });
    const picture = new AR.ImageDrawable(new AR.ImageResource(augmentationUrl, { onError }), 1);
    World.trackable = new AR.ImageTrackable(tracker, arItemName, { drawables: { cam: [picture] }, onError });
  },
};

addEventListener('load', () => {
  const query = new URLSearchParams(location.search);
  const values = ['wtcUrl', 'arItemName', 'augmentationUrl'].map(name => query.get(name));
  if (values.every(Boolean)) World.createOverlays(...values);
  // The app closes the world as soon as it hears anything from it.
  document.getElementById('leave').onclick = () => AR.platform.sendJSONObject({ action: 'close' });
});
