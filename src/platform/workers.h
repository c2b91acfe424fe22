#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "objects/call.h"
#include "platform/loop.h"

namespace platform {

// From any thread: the work runs on a worker thread, first come first served.
void postToWorker(std::function<void()> work);

// Runs the work on a worker thread and hands its result to `done` on the main thread. The work takes bytes and gives
// bytes: it touches no object of the game. An error in it is reported as one of the loop's, and `done` gets an empty
// result.
//   inBackground<Table>([bytes] { return parse(bytes); }, {this, [this](Table& table) { Show(table); }});
template <class Result>
void inBackground(std::function<Result()> work, kv_Call<Result&> done) {
  // Calls are counted without locks, so the worker carries a pointer and never copies them.
  struct Job {
    std::function<Result()> work;
    kv_Call<Result&> done;
    Result result{};
    std::exception_ptr error;
  };
  auto* job = new Job{std::move(work), std::move(done)};
  postToWorker([job] {
    try {
      job->result = job->work();
    } catch (...) {
      job->error = std::current_exception();
    }
    post([job] {
      const std::unique_ptr<Job> owned(job);
      if (job->error) guarded([&] { std::rethrow_exception(job->error); });
      job->done(job->result);
    });
  });
}

}  // namespace platform
