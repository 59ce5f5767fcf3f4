/*
 * Checks how event types look to a reader of telemetry: the types listed in the test are filled
 * with telling values, logged through the service, answered by local services and compared line by
 * line with a text table. Names turns member names into values on the way in and numbers back into
 * names on the way out, so both directions must use the same object. The order of the type list,
 * of the events read back and of the table's lines has to agree. The events sent at start are
 * counted first and cut off before the comparison.
 */
#include <fstream>
#include <re2/re2.h>

#include "telemetry/events/attribution_events.h"
#include "telemetry/events/client_events.h"
#include "telemetry/events/device_events.h"
#include "telemetry/events/facade_events.h"
#include "telemetry/events/facade_guild_events.h"
#include "telemetry/events/game_events.h"
#include "telemetry/events/guild_events.h"
#include "telemetry/events/schema_events.h"
#include "telemetry/local_services_fixture.h"
#include "telemetry/track_fixture.h"

namespace Qorvel::Qdk::Services::Track {
namespace {

using namespace Metrics::QTrack;
using namespace std::chrono_literals;

/// Fills each member with a value that tells its name: a text with the name itself, a number with
/// one that stands for it.
class Names {
 public:
  // FILL picks an overload by the member's type while compiling and passes over a member that none
  // of them takes. A new kind of member therefore needs an overload here, or it keeps its default
  // without any error.
  void Fill(EventText& member, const char* name) { member = name; }
  void Fill(std::string& member, const char* name) { member = name; }
  void Fill(std::int64_t& member, const char* name) { member = NumberOf(name); }
  void Fill(double& member, const char* name) { member = NumberOf(name); }
  void Fill(Pid& member, const char* name) { member = Pid(NumberOf(name)); }
  // A bool cannot tell its name; true at least differs from false, to which a flag usually
  // defaults.
  void Fill(bool& member, const char*) { member = true; }
  void Fill(Engine::UtcTime& member, const char*) {
    // A fixed date keeps the table the same from day to day.
    member = std::chrono::sys_days{std::chrono::March / 5 / 1990};
  }
  template <class Enum>
    requires std::is_enum_v<Enum>
  void Fill(Enum& member, const char*) {
    // 1 is the second enumerator where the enum is numbered by default, so it can be told from a
    // member left at zero.
    member = static_cast<Enum>(1);
  }
  template <class T>
  void Fill(std::vector<T>& member, const char* name) {
    // One element is enough to show the name, and TextOf() reads back just the first. The element
    // goes through Fill() again, so its type needs an overload as well.
    Fill(member.emplace_back(), name);
  }
  template <class T>
  void Fill(std::optional<T>& member, const char* name) {
    // Gives the optional a value first and then fills that value by its own type, so an optional
    // number is numbered like a plain one.
    Fill(member.emplace(), name);
  }
  // Being no template, this is preferred over the overload for optionals above, which would look
  // for a Fill() for PaymentProvider itself.
  void Fill(std::optional<PaymentProvider>& member, const char*) { member.emplace("google_play"); }

  std::string TextOf(const Core::JsonUtil::JsonValue& value) const {
    if (const auto* list = value.As<Core::JsonUtil::JsonArray>()) {
      // front() needs a list with at least one element, which Fill() provides for the vectors it
      // fills. Further elements would not show.
      return '[' + TextOf(list->front()) + ']';
    }
    std::string text = value.ToString();
    // Replaces one number after another until no 7 followed by three digits is left; it ends
    // because the names themselves contain no such digits. With Amount third in _names, 7002
    // becomes Amount. A number in this range that was never handed out makes at() throw.
    for (std::string number; RE2::PartialMatch(text, R"((7\d{3}))", &number);) {
      text.replace(text.find(number), number.size(), _names.at(std::stoul(number) - First));
    }
    // The # marks what is neither text nor bool. A number sent as a number reads #Amount, the same
    // number sent as text reads Amount, so the table also pins down the JSON type.
    return (value.As<std::string>() || value.As<bool>() ? "" : "#") + text;
  }

 private:
  // Must agree with the pattern in TextOf(), which knows 7000 to 7999 and so leaves room for 1000
  // names.
  static constexpr std::size_t First = 7000;

  int NumberOf(const char* name) {
    // A name is added the first time it is asked for, and the search below then finds old and new
    // names alike. A member that many events share thus has the same number in all of them.
    if (std::ranges::find(_names, name) == _names.end()) _names.emplace_back(name);
    return static_cast<int>(
        First + static_cast<std::size_t>(std::ranges::find(_names, name) - _names.begin()));
  }

  // A name's position is its number less First. Names are only appended, so numbers handed out
  // earlier keep their meaning.
  std::vector<std::string> _names;
};

// EACH(F, a, b, c) is F(a) F(b) F(c), for up to 340 names.
#define AGAIN1(...) __VA_ARGS__
// A macro is not expanded inside its own expansion, so repetition needs fresh passes over the
// text. Each level runs the one below four times and adds a pass of its own: 1, 5, 21, 85 and at
// last 341 passes, in line with the limit of 340 names. A longer list leaves a NEXT behind, which
// does not compile, so no name gets lost unnoticed.
#define AGAIN4(...) AGAIN1(AGAIN1(AGAIN1(AGAIN1(__VA_ARGS__))))
#define AGAIN16(...) AGAIN4(AGAIN4(AGAIN4(AGAIN4(__VA_ARGS__))))
#define AGAIN64(...) AGAIN16(AGAIN16(AGAIN16(AGAIN16(__VA_ARGS__))))
#define AGAIN256(...) AGAIN64(AGAIN64(AGAIN64(AGAIN64(__VA_ARGS__))))
#define NOTHING
// Gives back the name ONE without calling it, so that ONE can be called again in a later pass.
#define NEXT() ONE
// NOTHING() keeps NEXT apart from its parentheses during the current pass; the next pass sees them
// side by side and goes on. EACH(F, a, b) becomes F(a) NEXT ()(F, b) and then F(a) F(b).
// __VA_OPT__ leaves out the continuation after the last name, which ends the repetition.
#define ONE(F, NAME, ...) F(NAME) __VA_OPT__(NEXT NOTHING()(F, __VA_ARGS__))
#define EACH(F, ...) AGAIN256(ONE(F, __VA_ARGS__))

// Unlike the fixture of the batch tests this one does not launch by itself; the test body does.
class CatalogueTest : public TrackFixture {
 protected:
  // Sends the service's requests to the local services, which answer at once, so that the events
  // can be read back from there in the form a receiver has them.
  Engine::Task<Engine::HttpResponse> Answer(const Engine::HttpRequest& request) override {
    return Engine::Task<Engine::HttpResponse>::Done(local.Answer(request));
  }

  template <class... Events>
  void Log() {
    (LogFilled(Events()), ...);
  }

  template <class Event>
  void LogFilled(Event event) {
    // Applies just to events whose name can be assigned; for those with a fixed name the
    // assignment is not valid, and the block is left out while compiling.
    if constexpr (requires { event.EventName = std::string(); }) {
      event.EventName = "own.event";
      event.EventVersion = "2.5.1";
    }
// The same expression is asked about and then run. As event is of a template's type, a member it
// does not have makes the condition false instead of stopping the compiler. #NAME passes the
// member's name as text.
#define FILL(NAME) \
  if constexpr (requires { names.Fill(event.NAME, #NAME); }) names.Fill(event.NAME, #NAME);
    // One list serves all events, and each takes the members it has. A member added to an event
    // has to be added here too, or it is logged with its default. The order affects the numbers
    // given out but not the table, since TextOf() turns them back into names.
    EACH(FILL, Action, ActionObject, Active, Adid, Afid, Age, AgeMax, AgeMin,
         AggregatePaidEndingBalance, AggregatePaidStartingBalance, AggregateTotalEndingBalance,
         AggregateTotalStartingBalance, Amount, Amount1, Amount2, Amount3, Amount4, AmountPurchased,
         ApiMethod, AppInstallTs, AppVersion, Architecture, Attribute, Attribute1, AttributeName,
         AttributeValue, AudioChannel, AudioReservedMemory, AudioUsedMemory, AuthorizationStatus,
         BatteryRemainingPercent, BatteryStatus, BirthDate, Brand, Browser, BrowserVersion,
         CampaignId, CampaignName, CapacityBytes, Channel, City, Class, ClientBuildVersion,
         ClientMake, ClientMemory, ClientModelVersion, ClientNetworkCarrier,
         ClientNetworkConnection, ClientOs, ClientOsVersion, ClientPlatform, ColdAppLoadCounter,
         ColdAppLoadId, ComplianceSuccess, ConsentAuthStatus, ConsentSurface, ControllerCategory,
         ControllerName, ConversionValue, Counter, Country, Currency, Currency1, Currency2,
         Currency3, Currency4, CurrencyFlow, CurrencyPurchased, DeviceId, DeviceIdType, DeviceLang,
         DeviceList, DeviceMemoryCapacityBytes, DeviceModel, DisplayCount, DisplayDrivers,
         DriverVersion, DriverVersionNumber, Education, Email, EmailStatus, Environment,
         EstimatedUSDAmount, ExternalSendId, Family, FeatureLevel, FirstName, FpsCategory, FpsValue,
         FreeEndingBalance, FreeStartingBalance, FromPlayerId, FromUid, GCReservedMemory,
         GCUsedMemory, GameCurrencyCategory, GamePhase, GateType, Gender, Genus, GfxReservedMemory,
         GfxUsedMemory, Gift, GoogleAid, GraphicsApiName, Group, GuildId, GuildInviteStatus,
         GuildSource, IAPName, IP, Id, Idfa, Idfv, IndividualPackageDetails, InputType, InstallTime,
         InstanceId, InternalOrExternal, InviteStatus, IosAdAttributionInstallCallCount, IpCountry,
         Kingdom, KvqVariant, Language, LastName, LocalAmount, LocalCurrencyCode, Locale,
         LocaleType, MaxAge, MaxClockSpeedMegaHertz, MaxDob, MemberCount, MinAge, MinDob, Mode,
         Model, Name, NotchSizePixels, Number1, Number2, Number3, Number4, Number5, Number6,
         Number7, Number8, NumberLogicalProcessors, OperatingSystem, OsVersion, OverrideAppId,
         OverrideClass, OverrideExternalSendId, OverrideFamily, OverrideFromTime, OverrideGenus,
         OverrideKey1, OverrideKey2, OverrideKey3, OverrideKey4, OverrideKey5, OverrideKingdom,
         OverridePhylum, OverrideSnid, OverrideToClientId, OverrideToGameId, OverrideToSnid,
         PackageLanguage, PackageName, PackagePrice, PackageVersion, PaidAmountIfMixedSpend,
         PaidEndingBalance, PaidStartingBalance, PaymentProvider, PaymentsReceiptId, PercentLoad1p,
         PercentLoad25p, PercentLoad50p, PercentLoad5p, PercentLoad75p, PercentLoad95p,
         PercentLoad99p, PerformanceProfile, Phone, Phylum, PictureUrl, PixelsPrimaryDisplay,
         Platform, PowerSetting, PrimaryInputDevice, PrimaryOutputDevice, ProfilerReservedMemory,
         ProfilerUsedMemory, ProviderTransactionId, Rank, Recipient, Recipients, RefreshRateHertz,
         RelationshipType, RelativePosition, RemainingSizeBytes, Role, RoleAdded, RoleRank,
         RoleRemoved, RollUpStatus, SNUId, ScreenDensityPPI, ScreenSizePixels, SdkType, SendKey,
         SendSnid, Sender, ServerLoadId, SnId, SourceAppId, SourceChannel, SourceId, SourceLocation,
         SourceType, Speed, State, Status, String1, String2, String3, String4, String5, String6,
         String7, String8, Subdivision, SubdivisionPaidEndingBalance,
         SubdivisionPaidStartingBalance, SubdivisionTotalEndingBalance,
         SubdivisionTotalStartingBalance, Surface, SurfaceLocation, SystemUsedMemory,
         TargetClientId, TargetGameId, TargetPlayer, TargetPlayerIds, TargetPlayerRank,
         TargetPlayerRole, TargetSnid, TemperatureCelsius, TemplateId, TemplateName, ThermalState,
         ThermalStateNumber, TimeZone, Timezone, TotalAmount, TotalEndingBalance,
         TotalNumberOfCores, TotalReservedMemory, TotalSizeBytes, TotalSpeedMegaHertz,
         TotalStartingBalance, TotalUsedMemory, TotalUtilizationPercent, UserAgent, UserData,
         UserName, Value, Value1, Value2, Value3, Value4, VideoMemoryType, VideoRamBytes,
         VideoReservedMemory, VideoUsedMemory, VirtualScreenDimensionsPixels, WarmAppLoadCounter,
         WarmAppLoadId, WindowsAid, WindowsReferrer, Zip, ZipCode)
    EXPECT_TRUE(service->Log(event)) << event.EventName;
  }

  // Makes one line of an event: its name, then a space and key=value for the fields in the order
  // the object yields them. A text filled from Counter under the key counter gives
  // counter=Counter, a number filled from Value under the key value gives value=#Value.
  std::string TextOf(const JsonObject& event) const {
    std::string text = event.GetString("qtrackEvent");
    for (const auto& [key, value] : event) {
      // These are left out because they belong to the sending rather than to the single event, and
      // ids and times would change with every run; qtrackEvent already opens the line.
      const std::set<std::string_view> common{"appLoadId", "clientDeviceTs", "index", "playerId",
                                              "qtrackEvent"};
      if (!common.contains(key)) text += ' ' + key + '=' + names.TextOf(value);
    }
    return text;
  }

  // Shares the fixture's clock, so both sides of the exchange see the same time. The base class is
  // constructed first, so main already exists here.
  LocalServices local{main.clock};
  Names names;
};

/// The lines of the table are what those who read telemetry expect of each event.
TEST_F(CatalogueTest, EveryEventIsReadBackAsTheTableHasIt) {
  Launch();
  service->InitializeAppLoadId("test", false);
  net->SetIsOnline(true);
  client->SetSession(local.player);
  // Lets the events of the start arrive before they are counted; one arriving later would shift
  // all lines against the table.
  Run(6s);
  const std::size_t described = local.services.Events().size();
  // The nth type here belongs to the nth line of the table, so a type added in the middle needs
  // its line at the same place.
  Log<QTrackCount, QTrackCountdetail, QTrackAssociate, QTrackDemographic, QTrackEconomy,
      QTrackInstall, QTrackMessage, QTrackSocial, QTrackGuildsAcceptInvite,
      QTrackGuildsAcceptRequest, QTrackGuildsAddMember, QTrackGuildsAddRole,
      QTrackGuildsCancelInvitePlayer, QTrackGuildsCancelRequestToJoin,
      QTrackGuildsComplianceCancelRequestToJoin, QTrackGuildsComplianceDeleteGuild,
      QTrackGuildsComplianceRemoveMember, QTrackGuildsCreateGuild, QTrackGuildsDeclineInvite,
      QTrackGuildsDeclineRequest, QTrackGuildsDeleteGuild, QTrackGuildsGuildPlayerBan,
      QTrackGuildsGuildPlayerUnban, QTrackGuildsInvitePlayer, QTrackGuildsJoin, QTrackGuildsKickOut,
      QTrackGuildsLeaveGuild, QTrackGuildsPlayerPruneDemote, QTrackGuildsPlayerPruneRemove,
      QTrackGuildsRemoveRole, QTrackGuildsRequestToJoin, QTrackGuildsSystemBan,
      QTrackGuildsSystemUnban, QTrackGuildsUpdateGuildAttrib, QTrackGuildsUpdateGuildCurrency,
      QTrackGuildsUpdateGuildMeta, QTrackGuildsUpdatePlayerAttrib, QTrackGuildsUpdatePlayerCurrency,
      QTrackGuildsUpdatePlayerguildAttrib, QTrackGuildsUpdatePlayerguildCurrency,
      QTrackGuildsUpdatePlayerguildMeta, QTrackGuildsUpdatePlayerMeta,
      QTrackAppsflyerDeviceTracking, QTrackAdjustDeviceTracking, QTrackAppsflyerInitialization,
      QTrackClientBuildVersion, QTrackClientMake, QTrackClientMemory, QTrackClientModel,
      QTrackClientModelVersion, QTrackClientNetworkCarrier, QTrackClientNetworkConnection,
      QTrackClientOperationMode, QTrackClientOsVersion, QTrackClientPlatform,
      QTrackColdAppLoadCounter, QTrackColdAppLoadId, QTrackComplianceAgeGateError,
      QTrackComplianceAgeGateProfile, QTrackComplianceAgeGateSubmit, QTrackComplianceAgeGateView,
      QTrackDeviceAudio, QTrackDeviceController, QTrackDeviceCpuProfile, QTrackDeviceDisplay,
      QTrackDeviceGpuDriver, QTrackDeviceGpuProfile, QTrackDeviceGraphicsApi, QTrackDeviceId,
      QTrackDeviceLocale, QTrackDeviceMemoryCapacityBytes, QTrackDeviceRamProfile,
      QTrackDeviceStorageProfile, QTrackFriendList, QTrackGameEconomy, QTrackGameEconomyXplay,
      QTrackGameLocale, QTrackGamePerformance, QTrackGifts, QTrackGoogleAid, QTrackIdfa, QTrackIdfv,
      QTrackIosAdnetworkAttributionRegistration, QTrackIosAppAdCv, QTrackIosAttConsentCapture,
      QTrackIosAttConsentUpdate, QTrackMessagingNotificationLocal, QTrackPackageVersion,
      QTrackPerformanceBattery, QTrackPerformanceCpuUtilization, QTrackPerformanceMemoryUtilization,
      QTrackPerformanceThermal, QTrackPlayerAuth, QTrackPlayerDemographics, QTrackServerLoadId,
      QTrackTermsOfService, QTrackTimeZone, QTrackUserAgent, QTrackWarmAppLoadCounter,
      QTrackWarmAppLoadId, QTrackWindowsAid, QTrackWindowsLat, QTrackQdkRelease,
      QTrackPlayerDemographicsData, QTrackGameEconomyAction, QTrackPlayerGraphAction,
      QTrackInAppPurchaseEvent, QTrackPlayerAuthEvent, QTrackDeviceLocaleEvent,
      QTrackGameLocaleEvent, QTrackScheduledNotificationAction, QTrackLocalNotificationAction,
      QTrackPlayerGiftAction, QTrackTermsOfServiceAction, QTrackPlayerActiveEvent,
      QTrackGuildCreateEvent, QTrackGuildDeleteEvent, QTrackGuildInvitePlayerEvent,
      QTrackGuildRequestAcceptEvent, QTrackGuildRequestDeclineEvent, QTrackGuildUpdateEvent,
      QTrackGuildUpdateCurrencyEvent, QTrackGuildMemberAddKickEvent, QTrackGuildMemberBanEvent,
      QTrackGuildMemberLeaveEvent, QTrackGuildMemberRoleEvent, QTrackGuildPlayerInviteAcceptEvent,
      QTrackGuildPlayerInviteDeclineEvent, QTrackGuildPlayerInviteJoinEvent,
      QTrackGuildPlayerInviteRequestEvent, QTrackGuildPlayerSystemBanEvent,
      QTrackGuildPlayerUpdateEvent, QTrackGuildPlayerUpdateCurrencyEvent>();
  Run(6s);
  std::vector<std::string> read;
  for (const auto& event : local.services.Events()) read.push_back(TextOf(event));
  // Drops the events counted before logging, which leaves the first type of the list at index 0.
  read.erase(read.begin(), read.begin() + static_cast<std::ptrdiff_t>(described));

  // The path is relative to the working directory. If the file cannot be opened no line is read,
  // number stays 0 and the last expectation fails.
  std::ifstream table("telemetry/catalogue_test.txt");
  std::size_t number = 0;
  for (std::string line; std::getline(table, line); ++number) {
    // Stops the test when the table has more lines than there are events, before read is indexed
    // past its end.
    ASSERT_LT(number, read.size());
    // The first word of a line is not compared, just what follows the first space. A line without
    // a space is compared whole, since npos + 1 is 0.
    EXPECT_EQ(read[number], line.substr(line.find(' ') + 1)) << line;
  }
  // Catches the opposite case, events for which the table has no line.
  EXPECT_EQ(number, read.size());
}

}  // namespace
}  // namespace Qorvel::Qdk::Services::Track
