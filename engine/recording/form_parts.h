// What a recorded call needs on another machine: pictures that a form names, and the user-defined
// characters of texts, which no font there may have.
#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/form/field_values.h"
#include "engine/output/text_state.h"
#include "engine/recording/call_sink.h"
#include "platform/types.h"

namespace ox {

struct Job;

// Pictures of forms that could be drawn on an earlier page: their names in the document and sizes.
using DrawnPictures = std::set<std::tuple<std::string, std::int32_t, std::int32_t>>;

// Of the objects that drawing the form would draw now.
void embedFormParts(Job&, CallSink&, DrawnPictures&);

void embedExternalChars(Job&, CallSink&, const TextFont&, platform::COLORREF,
                        std::u16string_view text, TextSource);

// A picture file as the job finds it, and its name in the document, which is empty when there is no
// such file or no room for it.
std::optional<std::vector<std::uint8_t>> pictureFileOf(const Job&, std::string_view name);
std::string embedPicture(CallSink&, std::string_view name, ByteView file);
std::string embedPictureFile(const Job&, CallSink&, std::string_view name);

}  // namespace ox
