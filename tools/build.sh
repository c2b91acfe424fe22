# Sourced by ./run, ./test and .ci/run.

# build PRESET TARGET…: several builds may run at once on one machine, so each holds back while the load is high.
build() {
  cmake --preset "$1" >/dev/null
  cmake --build --preset "$1" --target "${@:2}" -- -j "$(nproc)" -l "$(($(nproc) * 4))"
}
