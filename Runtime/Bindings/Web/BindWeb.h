#pragma once

/// Gives scripts web requests and their forms.
void BindWeb();
