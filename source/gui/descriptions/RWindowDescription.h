#pragma once

#include <vector>

#include "gui/controls/RWindow.h"

class RXMLItem;

// Creates windows from descriptions that designers write:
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
// An element inside a control creates a child control, or a layout, which places the elements inside it. The
// tests have a window with all of them: tests/gui/descriptions/files/every-control.xml.
//
// Mistakes are skipped, with a remark for the author of the description.
struct RDescriptionRemark {
    RString path;  // an XPath: /window/bottom/button[2]
    RString text;
};
using RDescriptionRemarks = std::vector<RDescriptionRemark>;

// Reads a file. Throws if it is damaged; the last remark then names the last element before the damage.
void RReadDescription(const RString& path, RXMLItem& description, RDescriptionRemarks& remarks);

// Applies a description to a window or to a control in it, and creates everything inside. The program finds
// the controls by their ids. Throws if something can't be created; the last remark then tells where.
void RLoadDescription(RControl& control, const RXMLItem& description, RDescriptionRemarks& remarks);

// Creates a separate window, which closes together with that of the owner, if there is one. A window with an
// id opens as the user has left it, unless the description disables that.
std::unique_ptr<RWindow> RMakeDescribedWindow(RControl* owner, const RXMLItem& description,
                                              RDescriptionRemarks& remarks);
