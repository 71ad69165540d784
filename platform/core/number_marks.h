// What stands in numbers that group their thousands ("n0", "#,0.##"): only people read these, in their own language.
#pragma once

struct NumberMarks {
    char thousands = ',', point = '.';
};
inline NumberMarks numberMarks;
