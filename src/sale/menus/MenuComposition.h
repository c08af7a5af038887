// Items on a bill that make a menu together, and then cost what the menu costs.
#pragma once

#include "sale/screen/Sale.h"

// Where they save most. With its marks kept, the marked rows stay out of it. False: there are none.
bool Menu_ComposeTrack(TrackRecord&, uint8_t priceLevel, bool keepMarks = false);

// The menu of the first marked item; that item then stays out of menus, until it is marked here once more.
void Menu_Dissolve(TrackRecord&, uint8_t priceLevel);

// Where a dish was taken back, given away, made a child's portion or exchanged for a cheaper one, all cost what they do
// alone, if that is less.
void Menu_DissolveDear(TrackRecord&, const TrackRecord& before, uint8_t priceLevel);
void Menu_FollowCard(TrackRecord&, uint8_t priceLevel); // the same once his offers as a member lower some of them
// Dishes are sold by another price list, as what is taken away: so is a menu once all of its dishes are. False: they
// are sold as before.
bool Menu_SellAsDishes(TrackRecord&, const TrackRecord& before, uint8_t priceLevel);
void Menu_FollowDishes(TrackRecord&, const TrackRecord& before, uint8_t priceLevel); // those alone may make a menu, too

// Guests sit together from now on. True: what they have had apart makes menus.
bool Menu_ComposeJoined(TrackRecord&, uint8_t priceLevel);
void Menu_ComposeRest(TrackRecord&, const TrackRecord& before); // they may make other menus by themselves

// The order costs what another price list says: menus that save nothing there are left, and others may form.
void Menu_FollowList(TrackRecord&, const TrackRecord& before, uint8_t listBefore, uint8_t priceLevel);

// The marked item leaves its menu, or joins one that the waiter chooses. False: refused, and said so.
bool Menu_ComposeMarked(Sale&);
