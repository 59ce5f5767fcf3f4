#include "services/accounts/email_address.h"

#include <re2/re2.h>

namespace Qorvel::Authentication {

bool IsQorvelEmailAccount(Qdk::Services::Identity::AuthenticationMethod method) {
  using enum Qdk::Services::Identity::AuthenticationMethod;
  return method == QorvelEmailUnverified || method == QorvelEmailAuthCode ||
         method == QorvelEmailPassword || method == EmailToken;
}

bool IsValidEmail(std::string_view text) {
  // Characters outside ASCII are allowed on both sides, as are quotes around the first.
  static const RE2 address(
      R"re((?:[\w!#$%&'*+/=?^`{|}~\x{80}-\x{10FFFF}-]+(?:\.[\w!#$%&'*+/=?^`{|}~\x{80}-\x{10FFFF}-]+)*|"(?:[^"\\[:cntrl:]]|\\[ -~])*"))re"
      R"re(@(?:[\w\x{80}-\x{10FFFF}-]+(?:\.[\w\x{80}-\x{10FFFF}-]+)*|\[[^\[\]\\\s]+\]))re");
  return RE2::FullMatch({text.data(), text.size()}, address);
}

}  // namespace Qorvel::Authentication
