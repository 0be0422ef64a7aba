// A mod that writes down every hook with what it can see at that moment, and wraps a few methods.
const { ServerGame, UnitLabel } = Kestrova.classes;

const note = (text) => console.log(`[mods] witness: ${text}`);
const game = () => Kestrova.clientGame;
const countryCount = () => Kestrova.gameProcessor.COUNTRIES.getCount();

const sights = {
  onModsLoaded: () => `client ${game()}`,
  onClientGameStartLoading: (session) => `alone ${session.isSingleplayer}, renderer ${Boolean(game().getRenderer())}`,
  onClientGameLoaded: () => `camera ${Boolean(game().camera)}, countries ${countryCount()}`,
  onClientSaveLoaded: () => `speed ${Kestrova.gameProcessor.gameSpeed}, countries ${countryCount() > 0}`,
  onClientGameWorldReady: () => `server ${Kestrova.serverGame instanceof ServerGame}, countries ${countryCount() > 0}`,
  onClientCountrySelected: (country) => country.id,
  onClientGameStarted: () => Kestrova.store.state.gameState,
  onClientGameSaved: ({ metadata, isAutosave }) => `autosave ${isAutosave}, version ${Boolean(metadata.version)}`,
  onClientArmiesChanged: (assignments) => Object.keys(assignments),
  onClientGameOver: (country) => country.id,
  onClientReturnToMenu: () => 'leaving',
};
for (const [hook, see] of Object.entries(sights)) Kestrova.on(hook, (payload) => note(`${hook} ${see(payload)}`));

Kestrova.on('onClientFrame', function once(frameMs) {
  Kestrova.off('onClientFrame', once);
  note(`onClientFrame ${typeof frameMs}`);
});

// Belgium starts without an army.
const { addCountryMilitary } = ServerGame.prototype;
ServerGame.prototype.addCountryMilitary = function (record) {
  if (record.id !== 102) addCountryMilitary.call(this, record);
};

// Every count stands in brackets, and a selected label reports the next press on it.
const { getCountText, onSelect } = UnitLabel.prototype;
UnitLabel.prototype.getCountText = function () {
  return `(${getCountText.call(this)})`;
};
UnitLabel.prototype.onSelect = function () {
  onSelect.call(this);
  this.once('pointerdown', () => note('label pressed'));
};
