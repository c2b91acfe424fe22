#pragma once

namespace platform {

// Lets the program's memory come in large pages where the system has them. To be called before anything else, as the
// GPU's driver and its compiler touch tens of megabytes at the start, and thousands of small pages cost more than their
// work. Later calls do the same for the memory that has been added since.
void useLargePages();

}  // namespace platform
