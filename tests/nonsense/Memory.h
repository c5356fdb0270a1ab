// What grows without end shows here.
#pragma once

#include <cstddef>
#include <malloc.h>
#ifdef __SANITIZE_ADDRESS__
extern "C" std::size_t __sanitizer_get_current_allocated_bytes(); // GCC has no header for it
#endif

inline double megabytesInUse() { // by this program, without what the library keeps for later
#ifdef __SANITIZE_ADDRESS__
    const std::size_t bytes = __sanitizer_get_current_allocated_bytes();
#else
    const struct mallinfo2 memory = ::mallinfo2();
    const std::size_t bytes = memory.uordblks + memory.hblkhd;
#endif
    return double(bytes) / (1 << 20);
}
