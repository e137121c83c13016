export const bookings = {
  admin_booking_failed_subject: 'No game for booking __booking__',
  admin_booking_failed_warning:
    'No group could be made for the booking __booking__: “__reason__”. Whoever booked has no code yet. The system goes on trying. If the guests come sooner, make a group yourself and give them its code.',
  admin_booking_outage_subject: 'Bookings at __domain__ don’t arrive',
  admin_booking_outage_warning:
    'The booking platform doesn’t tell what is booked at __domain__. Guests who book now get no code. No booking is lost: the system goes on asking, and their games come as soon as it gets an answer. If you have removed the app from your account at the booking platform, or if this lasts, connect the account again: open the app there and sign in with your account here.',
  admin_booking_unmailed_subject: 'No email for booking __booking__',
  admin_booking_unmailed_warning:
    'The game for the booking __booking__ is ready, but the booking platform didn’t tell the guest’s email address. Please send the code yourself: __code__',
  admin_gametype_apisettings_bokun_title: 'Bókun',
  admin_gametype_apisettings_config_created: 'Settings created',
  admin_gametype_apisettings_config_deleted: 'Settings deleted',
  admin_gametype_apisettings_config_duplicated: 'Copied. Choose another location, experience or rate for the copy.',
  admin_gametype_apisettings_config_updated: 'Settings saved',
  admin_gametype_apisettings_create_caption: 'New settings',
  admin_gametype_apisettings_day_count: 'Days it can be played',
  admin_gametype_apisettings_delete_confirm: 'Bookings of this rate will no longer make groups.',
  admin_gametype_apisettings_description: 'Each booking of a rate below makes a group by itself, with these settings.',
  admin_gametype_apisettings_duplicate: 'Copy',
  admin_gametype_apisettings_experience: 'Experience',
  admin_gametype_apisettings_experience_missing: 'Choose an experience and a rate of your booking account.',
  admin_gametype_apisettings_experience_rate: 'Rate',
  admin_gametype_apisettings_location_missing: 'Choose a location.',
  admin_gametype_apisettings_mail_details: 'Email to the guest',
  admin_gametype_apisettings_mail_details_template: 'Template',
  admin_gametype_apisettings_none: 'None yet',
  admin_gametype_apisettings_send_email: 'Whoever books gets the code by email',
  admin_gametype_apisettings_taken:
    'There are settings for this location and rate already. Choose another location, experience or rate.',
  admin_gametype_apisettings_title: 'Booking platform',
  admin_stats_table_location: 'Location',
} as const;
