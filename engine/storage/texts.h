#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/runtime/current.h"
#include "engine/runtime/listeners.h"

namespace Engine {

class KeyValueStore;

/// Every text that players read, in their language. `assets/texts` has a file for each language,
/// named as its speakers call it. For the main thread.
class Texts {
 public:
  using Table = std::map<std::string, std::string, std::less<>>;

  static Texts& Current();

  /// In English.
  Texts();
  /// In the language that was chosen last; the store remembers it.
  explicit Texts(KeyValueStore& store);

  /// For players who haven't chosen yet: the language of their device, such as "de-DE", when there
  /// is a file for it.
  void FollowDevice(std::string_view locale);

  /// The text by its table and key: "Popups/ok". What a language lacks is said in English; what is
  /// missing there, too, is named on the console and reads as its key.
  std::string Get(std::string_view key);
  /// What servers and stores call in English, such as an episode, as the table `Names` has it. Else
  /// it keeps its name.
  std::string Translated(const std::string& name) const;

  /// All that players can choose from, English first.
  static std::vector<std::string> Languages();
  /// Everything that a language says itself, by table and key.
  static Table Read(std::string_view language);

  const std::string& Language() const { return _language; }
  void SetLanguage(std::string language);
  /// For texts that code has set; those of layouts follow by themselves.
  Handle OnLanguageChanged(std::function<void()> listener) {
    return _language_changed.Add(std::move(listener));
  }

 private:
  void Speak(std::string language);

  KeyValueStore* _store = nullptr;
  std::string _language;
  Table _english;
  Table _own;
  Listeners<> _language_changed;
};

}  // namespace Engine
