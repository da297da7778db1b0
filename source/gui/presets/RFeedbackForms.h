#pragma once

class RControl;
class RString;
class RXMLItem;

// Forms to send something to the maker. Each function returns when its form has closed. The form keeps what
// the user has typed until the maker's server has received it, so another attempt is possible.

void RShowFeedbackForm(RControl& owner, const RString& productName);

// Submits settings of the plug-in as a preset for all users.
void RShowPresetSubmissionForm(RControl& owner, const RString& productName, const RXMLItem& settings);
