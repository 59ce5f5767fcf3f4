#include <array>
#include <atomic>
#include <gtest/gtest.h>
#include <memory>
#include <stdexcept>
#include <thread>
#include <vector>

#include "core/dispatchers/batcher.h"
#include "core/dispatchers/engine_thread_dispatcher.h"
#include "core/dispatchers/periodic_job_scheduler.h"
#include "core/dispatchers/single_thread_dispatcher.h"
#include "core/routines/coroutines.h"
#include "core/routines/engine_coroutine_adapter.h"
#include "core/routines/engine_task_util.h"
#include "core/web/engine_web_client.h"
#include "core/web/queued_web_client.h"
#include "engine/runtime/waits.h"
#include "engine/runtime/workers.h"
#include "testing/fake_http.h"
#include "testing/stepped_loop.h"

namespace Qorvel::Core {
namespace {

using namespace std::chrono_literals;
using CustomCoroutines::CustomCoroutine;
using CustomCoroutines::Routine;
using Engine::Task;
using Tasks::QTaskExtensions::IgnoreExceptions;

/// Everything that this room's packages offer, in use by listeners who throw, begin new work, and
/// end each other, themselves and whoever is calling them.
class Company {
 public:
  explicit Company(std::uint64_t seed) : _random(seed) {}

  void Live(int frames) {
    for (int frame = 0; frame < frames; ++frame) {
      Engine::RunGuarded(Listener());
      _main.Frame();
    }
  }

  /// Whoever waits for an answer gets one.
  void ExpectAnswers() {
    _is_ending = true;
    _main.Run(20s);
    for (const auto& answer : _answers) EXPECT_TRUE(answer.IsCompleted());
  }

  int Acts() const { return _acts; }

 private:
  /// What a listener does this time. It holds something, so that the sanitizer sees forgotten ones.
  std::function<void()> Listener() {
    return [this, held = std::make_shared<int>()] {
      if (_is_ending || _depth > 5) return;
      struct Depth {
        explicit Depth(int& depth_) : depth(++depth_) {}
        ~Depth() { --depth; }
        int& depth;
      } const depth(_depth);
      ++_acts;
      switch (_random.Range(0, 10)) {
        case 0:
          throw std::runtime_error("broken");
        case 1:
          return End(_senders);
        case 2:
          return End(_handles);
        case 3:
        case 4:
          return Begin();
        default:
          return Use();
      }
    };
  }
  auto Hearing() {
    return [listener = Listener()](const auto&...) { listener(); };
  }

  template <class Things>
  auto& Any(Things& things) {
    return things[static_cast<std::size_t>(_random.Range(0, static_cast<int>(things.size())))];
  }
  template <class Things>
  void End(Things& things) {
    const auto ended = std::exchange(Any(things), {});
  }
  template <class T>
  std::shared_ptr<T> Keep(std::shared_ptr<T> sender) {
    const auto replaced = std::exchange(Any(_senders), sender);
    return sender;
  }
  void Keep(Engine::Handle handle) {
    const auto replaced = std::exchange(Any(_handles), std::move(handle));
  }

  void Begin() {
    const Net::NetSettings settings{.ActiveCheckUrl = "a.b", .MaxConcurrentRequests = 2};
    switch (_random.Range(0, 7)) {
      case 0: {
        const auto client = Keep(std::make_shared<Net::EngineWebClient>(settings, _http));
        _client = client;
        return Listen(*client);
      }
      case 1:
        if (const auto client = _client.lock()) {
          const auto status = Keep(std::make_shared<Net::NetStatus>(client, settings));
          _status = status;
          Keep(status->OnConnectionUpdated(Listener()));
          Keep(status->OnWentOnline(Listener()));
          Keep(status->OnWentOffline(Listener()));
          Keep(status->OnStatusChanged(Listener()));
        }
        return;
      case 2:
        if (const auto client = _client.lock(); client && !_status.expired()) {
          const auto queue =
              Keep(std::make_shared<Net::QueuedWebClient>(client, _status.lock(), settings));
          _queue = queue;
          Listen(*queue);
        }
        return;
      case 3:
        _routines = Keep(std::make_shared<CustomCoroutines::Coroutines>(
            _dispatcher, CustomCoroutines::Adapters{
                             std::make_shared<CustomCoroutines::EngineCoroutineAdapter>()}));
        return;
      case 4: {
        const auto scheduler = Keep(
            std::make_shared<Util::PeriodicJobScheduler>(_dispatcher->GenerateHeartBeat(), 50ms));
        Keep(scheduler->OnUpdate(Listener()));
        scheduler->Start();
        return;
      }
      case 5: {
        const auto elsewhere = Keep(std::make_shared<CustomCoroutines::Coroutines>(
            std::make_shared<Util::SingleThreadDispatcher>()));
        for (int i = 0; i < 3; ++i) elsewhere->Begin(WalkElsewhere(_random.Range(0, 8)));
        return;
      }
      default: {
        const auto send = [listener = Listener()](const auto&, const auto& end) {
          listener();
          end(Util::BatchRetryType::CountedRetry);
        };
        const auto batcher =
            Keep(std::make_shared<Util::Batcher<int>>(_dispatcher->GenerateHeartBeat(), send));
        Keep(batcher->OnJobDropped(Hearing()));
        Keep(batcher->OnBeforeBatch(Hearing()));
        batcher->Add(1);
        batcher->SendBatchImmediately();
      }
    }
  }

  void Listen(Net::WebClientBase& client) {
    Keep(client.Events().OnRequestStarted(Hearing()));
    Keep(client.Events().OnSuccess(Hearing()));
    Keep(client.Events().OnError(Hearing()));
  }

  void Use() {
    switch (_random.Range(0, 9)) {
      case 0:
        return Send(_client.lock());
      case 1:
        return Send(_queue.lock());
      case 2:
        if (auto* status = _status.lock().get()) status->SetIsOnline(_random.Unit() < 0.7);
        return;
      case 3:
        if (const auto status = _status.lock()) {
          status->AfterFirstCheckPerformed(Hearing());
          status->RunWhenOnline(Hearing(), 1s);
          status->StartPeriodicCheck();
        }
        return;
      case 4:
        if (auto* queue = _queue.lock().get()) queue->QueueDelayedRequest(Hearing());
        return;
      case 5:
        if (const auto routines = _routines.lock()) {
          const auto routine = Keep(routines->Wrap(Walk(2)));
          routine->Finally(Listener());
          routine->OnRunStart(Listener());
          routine->OnTimeout(_random.Unit() * 1s, Hearing());
          routines->Begin(routine);
          if (_random.Unit() < 0.3) routine->Stop();
        }
        return;
      case 6: {
        const auto cancel = std::make_shared<std::stop_source>();
        _answers.push_back(IgnoreExceptions(
            Tasks::EngineTaskUtil::RunEngineCoroutine(Walk(2), cancel->get_token())));
        Keep(Engine::Clock::Current().After(1s, [cancel] { cancel->request_stop(); }));
        return;
      }
      case 7:
        Keep(std::shared_ptr<Util::ITimer>(
            _dispatcher->StartTimer(_random.Unit() * 1s, Listener())));
        return;
      default:
        Keep(Engine::Clock::Current().After(_random.Unit() * 1s, Listener()));
    }
  }

  void Send(const std::shared_ptr<Net::WebClientBase>& client) {
    if (!client) return;
    const auto request = client->CreateRequest(Net::WebMethod::Post, "https://a.b/", "x");
    Keep(request->Events().OnSuccess(Hearing()));
    Keep(request->Events().OnError(Hearing()));
    _answers.push_back(IgnoreExceptions(request->Send()));
    if (_random.Unit() < 0.2) request->Dispose();
  }

  Task<Engine::HttpResponse> Answer() {
    if (_random.Unit() < 0.5) co_await Engine::Delay(_random.Unit() * 2s);
    if (_random.Unit() < 0.3)
      co_return Engine::HttpResponse{.error = "Could not resolve host: a.b"};
    co_return Engine::HttpResponse{.status = 200};
  }

  Routine Walk(int depth) {
    const auto held = std::make_shared<int>();
    const auto act = Listener();
    for (int step = 0; step < 3; ++step) {
      act();
      switch (_random.Range(0, 5)) {
        case 0:
          co_yield Engine::NextFrame();
          break;
        case 1:
          co_yield std::make_shared<CustomCoroutines::Wait>(20ms);
          break;
        case 2:
          co_yield _shared_wait;
          break;
        case 3:
          if (depth > 0) co_yield Walk(depth - 1);
          break;
        default:
          co_yield std::any();
      }
    }
  }

  /// On another thread, where listeners only throw.
  static Routine WalkElsewhere(int steps) {
    const auto held = std::make_shared<int>();
    const auto visit = [](auto) -> Routine { co_yield std::any(); };
    for (; steps > 0; --steps) {
      if (steps == 6) throw std::runtime_error("broken");
      if (steps % 2) co_yield WalkElsewhere(steps - 2);
      co_yield std::make_shared<CustomCoroutines::Wait>(20ms);
      co_yield Tasks::EngineTaskUtil::RunEngineCoroutine(visit(held));
    }
  }

  Testing::SteppedLoop _main;
  const Engine::Workers _workers{2};
  Engine::Random _random;
  bool _is_ending = false;
  int _depth = 0;
  int _acts = 0;
  const std::shared_ptr<Testing::FakeHttp> _http =
      std::make_shared<Testing::FakeHttp>([this](const auto&) { return Answer(); });
  const std::shared_ptr<EngineUtil::EngineThreadDispatcher> _dispatcher =
      std::make_shared<EngineUtil::EngineThreadDispatcher>();
  const std::shared_ptr<CustomCoroutines::Wait> _shared_wait =
      std::make_shared<CustomCoroutines::Wait>(3s);
  std::vector<Task<>> _answers;

  // Whatever ends while it is used. The others only know where it was.
  std::weak_ptr<Net::WebClientBase> _client;
  std::weak_ptr<Net::NetStatus> _status;
  std::weak_ptr<Net::QueuedWebClient> _queue;
  std::weak_ptr<CustomCoroutines::Coroutines> _routines;
  std::array<std::shared_ptr<void>, 12> _senders;
  std::array<Engine::Handle, 24> _handles;
};

TEST(InBadCompany, NobodyHangsOrTakesOthersAlong) {
  // The next seeds with --gtest_repeat and --gtest_shuffle.
  const auto first =
      1000 * static_cast<std::uint64_t>(testing::UnitTest::GetInstance()->random_seed());
  int acts = 0;
  for (std::uint64_t seed = first; seed < first + 20; ++seed) {
    SCOPED_TRACE(seed);
    Company company(seed);
    company.Live(300);
    company.ExpectAnswers();
    acts += company.Acts();
  }
  EXPECT_GT(acts, 5000);
}

}  // namespace
}  // namespace Qorvel::Core
