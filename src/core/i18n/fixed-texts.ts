/**
 * Texts that stand in one language on purpose, whatever language the screen has: people know these buttons, notices and
 * headings by exactly these words. Whoever adds a language leaves them as they are; a new text gets a key instead.
 *
 * Each is a constant of its own, so that a page loads only those that it shows.
 */

/** The name of an installation whose settings give it none. */
export const productName = 'Location games';

// Screens of several interfaces
export const pageNotAccessible = 'Pagina niet toegankelijk';
export const accessDenied = 'Toegang geweigerd';
export const accessDeniedWhy =
  'Je hebt niet de juiste rechten om deze pagina te bezoeken. Log in of neem contact op met de beheerder.';
export const ledOnByItself = 'Je wordt automatisch doorgestuurd.';
export const goOn = 'Verder';
export const home = 'Home';
export const playerLogin = 'Player login';
export const adminLogin = 'Admin login';
export const open = 'Open';
export const letItSnow = 'Let it snow?';
export const loginsSheet = 'Inloggegevens';
export const privacyPolicy = 'Privacy Policy';
export const cookies = 'Cookies';
export const forgotPassword = 'Forgot password?';
export const error = 'Error';
export const tryAgain = 'Please try again';
/** Shows where the texts of the reader's language may be what is missing. */
export const loadAgain = 'Try again';

// Pictures in the camera
export const compassDenied = "You've denied compass permission.";
export const compassDeniedHelp = "Restart the app if you want to reconsider - we' ask you again";
export const findArContent = 'Find AR Content';
export const lookAround = 'Look around for 360 Content';
export const frontCamera = 'Front Camera';
export const backCamera = 'Back camera';
export const trackingImage = 'Make sure to have the Tracking Image';
export const trackingImageReady = 'ready';
export const enterArBelow = 'Click the button below to Enter AR.';
export const scanTrackingImage = 'Scan the Tracking Image with the camera';
export const overlayOnImage = 'See how the overlay image gets displayed on top of the Tracking Image.';
export const overlayAround = 'See how the overlay image gets displayed in your surrounding.';
export const closeArTest = 'Close AR Test Mode';
export const openAppSettings = 'Open App Settings?';

// The players' doors
export const logo = 'Logo';
export const signIn = 'Sign in';
export const username = 'Username';
export const password = 'Password';
export const scanQr = 'Scan QR';
export const qrLogin = 'QR-Login';
export const bookingLogin = 'Oauth Login';
export const wrongPassword = 'Please enter a valid username & password';
export const magicLoginFailed = 'Magic login failed - try again. Or use traditional username and password login.';
export const invalidQr = 'Invalid QR - please try again or log in the regular way.';
export const qrScanFailed = 'QR Scan failed - please log in the regular way.';
export const unreadableQr = 'Please try again or log in the regular way.';
export const betaUi = 'Beta UI';
export const betaUiQuestion = 'Are you sure that you want switch to the beta UI?';
export const yes = 'Yes';
export const no = 'No';
export const loginAs = 'Login';
export const downloadApp = 'Download App';
export const downloadAppTitle = 'Download app';
export const downloadTheApp = 'Download the App';
export const downloadAppFor = 'Download the app for';
export const or = 'or';

// Players' pages
export const gameCode = 'Game code';
export const ranking = 'Ranking';
export const timers = 'Timers';
export const triggers = 'Triggers';
export const allTeams = 'All';

// The game leader's console
export const groupList = 'Group list';
export const groupAndAllTeams = 'Groep & alle teams';
export const quizMode = 'Quiz Mode';
export const otherAction = 'ACTION';
export const chat = 'Chat';
export const loading = 'Loading';
export const teamsTitle = 'Teams';
export const teams = 'teams';
export const random = 'Random';

// The office: everywhere
export const close = 'Close';
export const info = 'Info';
export const file = 'File:';

// The office: game types, triggers and actions
export const gameTypeMade = 'Applicatie aangemaakt';
export const propertyMade = 'Eigenschap aangemaakt';
export const withGames = 'ROOT ADMIN ONLY - Include games?';
export const withGamesQuestion = 'Do you want to include rolled out locations (Games) in your duplication action?';
export const wrongFile = 'Wrong file';
export const selectJson = 'Select a valid JSON file';
export const imported = 'Succesfully imported';
export const importFailed = 'Error importing';
export const iconName = 'Enter Font Awesome Icon Name';
export const noIcon = 'No valid Font Awesome Icon selected';
export const timeout = 'Timeout';
export const allVisibleInactive = 'Make all visible & inactive locations';
export const noCheckInQuizMode = 'Trigger is in Quizmode - Check Property is not supported.';
export const least = 'Min.';
export const most = 'Max.';
export const url = 'URL';
export const notAvailable = 'N/A';

// The office: media
export const videoId = 'Video Id';
export const noAudio = 'Your browser does not support the audio element.';
export const geoAr = 'Geo based AR';
export const imageAr = 'Image tracking AR';
export const imageTracking = '2D Image Tracking (default)';
export const trackers = 'Augmented Reality Trackers';
export const tracker = 'Augmented Reality Tracker';
export const addTracker = 'add';
export const trackerAdded = 'Your AR Asset has been added';
export const convertTrackers = 'Convert all AR trackers to image targets';
export const uploading = 'Uploading';
export const processing = 'Processing';

// The office: Locations, groups and themes
export const demoApp = 'Demo App';
export const locationName = 'Naam van de locatie';
export const normalMap = 'Normal map';
export const satelliteMap = 'Sat map';
export const batchCount = 'Batch mode: Group count must be > 1 and < 26';
export const batchStart = 'Batch mode: Start at must be 0 or higher (max. 10.000.000)';
export const test = 'Test';
export const prepaid = 'Prepaid';
export const voicesSaved = 'Voices saved';
export const selectLanguages = 'Select at least one languages, and maximum 3';
export const selectLocation = 'Select at least one location';

// The office: accounts and credits
export const accountMade = 'Account aangemaakt';
export const sendMailsTo = 'Send E-mails to:';
export const admin = '(admin)';
export const noOwner = 'None';
export const moreCredits = 'Your planned groups are expected to use more credits';
export const thanBalance = 'than your current credit-balance';
export const topUp = 'Top-up';
export const credits = 'Credits';
export const user = 'User';
export const selectUser = 'Select or search for a user';
export const noUser = "Couldn't find any user";
export const transactionDetails = 'Transaction-details:';
export const groupDetails = 'Details voor groep:';
export const updates = 'Updates';
