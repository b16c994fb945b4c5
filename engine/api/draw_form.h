// Draws the loaded form with its field values onto the open page.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace ox {

struct Job;

// Mode 1 draws everything, 2 the fixed parts, 3 the data. What cannot be drawn, such as a missing
// picture, is left out, and the result tells of the first; on a PDF job also of letters that the
// file cannot hold. The values of a label are cleared afterwards, so that the next one starts
// empty.
std::int32_t drawForm(Job&, std::int32_t mode);

// The same with something else in place of drawing, for a job that records its calls. Gives kOk, or
// why the page is not whole.
using FormPass = std::function<std::int32_t(Job&)>;
std::int32_t passForm(Job&, std::int32_t mode, const FormPass&);
std::int32_t passSection(Job&, std::int32_t mode, const FormPass&);

// The calculated fields that will have no result when the form is drawn with the values that are
// set now, though there is something to calculate. The calls that draw do not tell.
std::vector<std::string> missingTotals(Job&);

// Draws the section at the current top and moves the top down. 1 when there is no room for it once
// more; kSectionDoesNotFit, without drawing, when there is none now.
std::int32_t drawSection(Job&, std::int32_t mode);

}  // namespace ox
