#include "streams/net/RWebForm.h"

#include "foundation/RDateTime.h"
#include "foundation/RThrow.h"
#include "streams/RMD5Stream.h"
#include "streams/net/RHTTPStream.h"
#include "streams/net/RWebSettings.h"

namespace {

// The service answers with a sentence. If the answer is a web page, it comes from something in between, such
// as the login page of a hotel.
bool IsSentence(const RString& answer) {
    constexpr int32_t longest = 500;
    return answer.Length() <= longest && answer.Trimmed()[0] != u'<';
}

}  // namespace

void RSubmitWebForm(const RString& url, const RWebForm& form) {
    std::vector<RAttribute> fields{
        {"email", form.email},
        {"text", form.text},
        {"subject", form.subject},
        {"hash", RMD5Stream::HashText(form.token + form.subject + form.email)},
    };
    if (!form.attachmentName.IsEmpty()) {
        fields.push_back({"attachementname", form.attachmentName});
        fields.push_back({RString::FromStaticText(form.attachmentIsHex ? "attachementhex" : "attachement"),
                          form.attachment});
    }

    const RURL address = RParseURL(url);
    RHTTPStream service;
    service.OpenPost(address.host, address.path, fields, address.port);
    const bool accepted = service.Request(1);
    const RString answer = service.ReadAllAsText(false);
    if (!answer.IsEmpty() && IsSentence(answer)) throw RException(answer);
    if (!accepted) RThrow(RException::HTTP, "{0} {1}", service.GetStatus(), service.GetReason());
    if (!answer.IsEmpty()) RThrow(RException::HTTP, "The server does not answer as expected.");
}

RString RMakeFormRequestToken() {
    const auto year = static_cast<uint32_t>(RDateTime::NowUTC().date.year);
    return RString::FromInteger(
        static_cast<int32_t>(year * static_cast<uint32_t>(RWebSettings::formMultiplier)));
}
