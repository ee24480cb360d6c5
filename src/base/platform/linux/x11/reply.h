#pragma once

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <string_view>

namespace X11 {

struct Free {
    void operator()(void* memory) const { std::free(memory); }
};

// What XCB has allocated for us: a reply or an event. Any reply may be null.
template <typename T>
using Reply = std::unique_ptr<T, Free>;

constexpr uint8_t kSentFlag = 0x80;  // in an event's type: a client has sent it

// Of the numbers of two requests, which wrap around. An event has that of the last request that the server had read.
constexpr bool IsBefore(uint32_t one, uint32_t other) { return static_cast<int32_t>(one - other) < 0; }

// Waits for the answer to a request: Await(x, xcb_get_geometry_reply, xcb_get_geometry(x, window)).
template <typename T, typename Cookie>
Reply<T> Await(xcb_connection_t* x, T* (*receive)(xcb_connection_t*, Cookie, xcb_generic_error_t**), Cookie request) {
    xcb_generic_error_t* error = nullptr;
    Reply<T> reply(receive(x, request, &error));
    std::free(error);
    return reply;
}

inline xcb_intern_atom_cookie_t AskAtom(xcb_connection_t* x, std::string_view name) {
    return xcb_intern_atom(x, 0, static_cast<uint16_t>(name.size()), name.data());
}

inline xcb_atom_t AwaitAtom(xcb_connection_t* x, xcb_intern_atom_cookie_t request) {
    const auto reply = Await(x, xcb_intern_atom_reply, request);
    return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
}

}  // namespace X11
