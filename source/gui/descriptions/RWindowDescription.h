#pragma once

#include <vector>

#include "gui/controls/RWindow.h"

class RXMLItem;

// Windows as designers write them:
//
//     <window id="Echo" caption="Echo">
//         <bottom>
//             <button text="Ok" modalvalue="ok"/>
//         </bottom>
//         <vertical>
//             <knob id="Feedback" text="Feedback"><value type="percents" default="0.5"/></knob>
//             <edit id="Name" text="Dub"/>
//         </vertical>
//     </window>
//
// An element in a control makes a control inside it, or a layout, whose elements are then placed by that. The
// tests have a window with all of them: tests/gui/descriptions/files/every-control.xml.
//
// What makes no sense is left out, with a remark for whoever has written it.
struct RDescriptionRemark {
    RString place;  // as XPath has it: /window/bottom/button[2]
    RString text;
};
using RDescriptionRemarks = std::vector<RDescriptionRemark>;

// Reads a file. Where it is damaged, the last remark names the element behind which that begins.
void RReadDescription(const RString& path, RXMLItem& description, RDescriptionRemarks& remarks);

// Gives a window, or a part of one, what the element says, and makes all that is in it. Its user finds the
// controls by their ids. Throws when something can't be made; the last remark then tells where that is.
void RLoadDescription(RControl& control, const RXMLItem& description, RDescriptionRemarks& remarks);

// A window of its own, above that of the owner, if there is one. With an id it opens as its user has left it,
// unless the description is against that.
std::unique_ptr<RWindow> RMakeDescribedWindow(RControl* owner, const RXMLItem& description,
                                              RDescriptionRemarks& remarks);
