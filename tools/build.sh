# Sourced by ./run, ./test and .ci/run.

# Compilers touch hundreds of megabytes for a moment: in huge pages that takes them a third less time.
HUGE_PAGES=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=134217728:glibc.malloc.mmap_threshold=1073741824:glibc.malloc.trim_threshold=1073741824

# build PRESET TARGET…: several builds may run at once on one machine, so each holds back while the load is high.
build() {
  cmake --preset "$1" >/dev/null
  GLIBC_TUNABLES=$HUGE_PAGES cmake --build --preset "$1" --target "${@:2}" -- -j "$(nproc)" -l "$(($(nproc) * 4))"
}
