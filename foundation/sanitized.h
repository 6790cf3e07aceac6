// Whether this build looks for those who use memory that is gone. Then nobody may keep it for the next object.
#pragma once

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
#define TARSIL_SANITIZED true
#elif defined(__has_feature)
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
#define TARSIL_SANITIZED true
#endif
#endif
#ifndef TARSIL_SANITIZED
#define TARSIL_SANITIZED false
#endif

namespace Vantrel {
constexpr bool kIsSanitized = TARSIL_SANITIZED;
}
#undef TARSIL_SANITIZED
